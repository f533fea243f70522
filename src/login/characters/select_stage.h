#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "login/characters/selection_parts.h"

namespace ZoMobile {

inline namespace Engine {
class Camera;
}
class ZoChrSelectWorld;

/// The selection's place with the account's characters on their seats.
class SelectStage final : public Component, public CharacterStage {
public:
    Routine Open(std::uint8_t nation, Status status) override;
    Routine BuildFigures(std::vector<CharacterSlot> slots, Status status) override;
    void Focus(int slot, bool occupied) override;
    void Dress(int slot, const CharacterSlot& character) override;
    float WalkIn(int slot) override;
    void SetFilmed(bool filmed) override;
    void Close() override;

    void OnCreated() override;

private:
    void RemoveFigures();
    void SitDown(int seat);
    SceneObject* Figure(int slot) const;

    Ref<ZoChrSelectWorld> place_;
    Ref<Camera> camera_;
    std::vector<Ref<SceneObject>> figures_;  ///< by slot; none where there is no figure
    int focused_ = 0;
};

}  // namespace ZoMobile
