#pragma once

#include "catalogs/disguises.h"
#include "ui/window.h"

namespace ZoMobile {

/// Lists what a transformation scroll can turn the character into, and casts the chosen one.
class ZoTransformWindow final : public ZoWindow {
public:
    ZoTransformWindow();

private:
    void Bind(TarrowOnlineSession& session) override;
    void Build(LayoutView& view) override;
    void OpenFor(std::uint32_t scrollSkill);
    void Fill();
    void AddRow(const char* list, int index, std::string text, Color color, bool chosen,
                std::function<void()> tap);
    int OwnLevel() const;
    void Use();

    std::vector<Disguise> current_;
    std::vector<Ref<SceneObject>> rows_;
    int selectedLevel_ = -1;  ///< -1 for all
    const Disguise* selected_ = nullptr;
};

}  // namespace ZoMobile
