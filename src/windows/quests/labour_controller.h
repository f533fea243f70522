#pragma once

#include <map>

#include "core/session_follower.h"
#include "engine/canvas/elements.h"
#include "session/one_request.h"
#include "ui/widgets/changing_spot.h"

namespace ZoMobile {

/// What mining and fishing share: a button where it can be done, the checks before the start, an attempt
/// every few seconds, and the motions of everybody at work. The server decides what comes of it.
class LabourController : public SessionFollower {
public:
    void Toggle();
    void OnFrame() override;

protected:
    /// In what the two differ (labour_kinds.cpp).
    struct Kind;
    explicit LabourController(const Kind& kind) : kind_(kind) {}

    /// Why the work cannot start although the tool is there; 0 when it can.
    virtual std::uint16_t Lacks() const { return 0; }
    virtual void OnStopped(SceneObject& /*actor*/) {}
    virtual bool MayPlayEffect(std::uint16_t /*userId*/, std::uint16_t /*effect*/) { return true; }

private:
    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override;
    bool Running() const;
    bool InArea(const SceneObject& player) const;
    bool HoldsTool() const;
    SceneObject* ActorOf(std::uint16_t userId) const;
    void CheckArea();
    void Work(SceneObject& player, float now);
    void PlayMotion(SceneObject& actor) const;
    void StateChanged(std::uint16_t userId, bool active);
    void Result(std::uint16_t userId, std::uint16_t effect);
    void Error(std::uint16_t code);
    void ShowButton(bool shown);
    void RefreshLabel();

    const Kind& kind_;
    Ref<SceneObject> button_;
    Ref<Image> fill_;
    Ref<Label> label_;
    OneRequest request_;  ///< to start or to stop
    ChangingSpot startOrStop_;
    bool inArea_ = false;
    float nextCheck_ = 0, nextAttempt_ = 0, nextMotion_ = 0, nextStop_ = 0;
    Vec3 startPosition_{0};
};

class ZoFishingController final : public LabourController {
public:
    ZoFishingController();

private:
    std::uint16_t Lacks() const override;
    void OnStopped(SceneObject& actor) override;
};

class ZoMiningController final : public LabourController {
public:
    ZoMiningController();

private:
    bool MayPlayEffect(std::uint16_t userId, std::uint16_t effect) override;

    std::map<std::uint16_t, float> rankEffectUntil_;
};

}  // namespace ZoMobile
