/*
 * Plays numbered pictures on a pooled board. Spawn takes or makes the board and Init sets it up
 * for the launch; after that OnAfterAnimation moves it, picks the picture by age, and sets fade,
 * size and rotation. Picture lists are loaded once for each prefix and count and kept for later
 * launches.
 */
#include "effects/skills/fx_sequence.h"

#include <map>

#include "base/log.h"
#include "base/measuring/timing.h"
#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "engine/draw/camera.h"
#include "engine/draw/renderers/board_renderer.h"

namespace ZoMobile {

static LazyTable<std::map<std::pair<std::string, int>, Frames>> frameSets;

// Numbers start at 0 and are filled to four digits: prefix "a_" with index 7 ends in "a_0007".
std::string FxSequence::FramePath(const std::string& prefix, int index) {
    return fmt::format("ZoEffects/Textures/{}{:04}", prefix, index);
}

const Frames& FxSequence::FramesOf(const std::string& prefix, int count) {
    count = Clamp(count, 1, MostFrames);
    // The entry is made before loading, so a set that turned out empty or short is kept as it is
    // and not tried again. Map entries do not move, so the returned reference outlives later
    // insertions.
    auto [place, first] = frameSets->try_emplace({prefix, count});
    for (int i = 0; first && i < count; ++i) {
        auto frame = LoadFxPicture(FramePath(prefix, i));
        if (!frame) {
            Log::WarnOnce("ZOMOBILE_SKILL_TEXTURE_MISSING: " + FramePath(prefix, i));
            break;
        }
        place->second.push_back(std::move(frame));
    }
    return place->second;
}

FxSequence& FxSequence::Spawn(const PartLaunch& launch, float travel) {
    FxPool& pool = FxPools::Current().sequences;
    FxSequence* sequence = pool.Take<FxSequence>();
    if (!sequence) {
        sequence = &pool.Make<FxSequence>(fmt::format("ZO_FX_{}_{}", launch.effect, launch.part.Kind));
        sequence->board_ = &BoardRenderer::Make(sequence->Owner(), nullptr);
    }
    sequence->Init(launch, travel);
    return *sequence;
}

void FxSequence::Init(const PartLaunch& launch, float travel) {
    const auto& part = launch.part;
    Begin(launch, launch.duration > 0 ? Clamp(launch.duration, 0.05f, 60.0f) : 0.75f);
    // SpawnPart has already added this offset to the start. Moving the end by the same amount
    // keeps the path parallel to the flight.
    if (destination_) *destination_ += launch.rotation * launch.offset;
    ground_ = part.Kind == part.Ground;
    lies_ = ground_ || (Extra().fixedRotation && std::abs(VectorOf(Extra().angles).x) == 90);
    slope_ = {};
    frames_ = FramesOf(part.Prefix, part.Count);
    // At least 1, as EndWithTexture divides by it.
    fps_ = std::max(part.Fps, 1.0f);
    size_ = glm::clamp(part.Size, 0.001f, 250.0f);
    travel_ = travel;
    FxLook look;
    if (part.Extra) look = {BlendOfCode(Extra().sourceBlend), BlendOfCode(Extra().destinationBlend)};
    if (look.target == Blend::OneMinusSourceAlpha && (ground_ || ContainsIgnoringCase(part.Prefix, "_hdr")))
        look.target = Blend::One;
    board_->SetMaterial(FxMaterial(look));
    // Stays off until OnAfterAnimation has a place and a picture for it; otherwise a reused board
    // could show those of its last launch.
    board_->SetEnabled(false);
}

void FxSequence::EndWithTexture() {
    // Only shortens: 8 pictures at 10 per second cut a life of 2 to 0.8. An empty list is left
    // out, as it would make the life 0.
    if (!Extra().textureLoop && !frames_.empty()) life_ = std::min(life_, float(frames_.size()) / fps_);
}

void FxSequence::OnAfterAnimation() {
    constexpr float AboveGround = 0.04f;
    const auto measured = ZoRuntimeTiming::Measure(WorkKind::FxSprites);
    const auto advanced = Advance();
    if (!advanced) return;
    const float age = *advanced;
    const ZoSkillFxPartExtra& extra = Extra();
    const Quat turn = Turn();
    // A board that ends on the way measures its progress by the whole flight, including its delay:
    // with travel 2, delay 0.5 and age 0.5 it is halfway. Others cover their path within their own
    // life.
    const Vec3 place = PlaceAt(age, travel_ > 0 ? (age + delay_) / travel_ : age / life_, turn);
    if (lies_) slope_.Follow(place, Clamp(std::max(size_.x, size_.y) / 2, 0.3f, 7.0f));
    Owner().SetPosition(place + UpAxis * (slope_.Lift() + (ground_ ? extra.groundGap + AboveGround : 0)));
    BoardRenderer& board = *board_;
    if (board.Hidden() || frames_.empty()) return;

    board.SetEnabled(true);
    const auto frame = std::size_t(WholePart(age * fps_));
    // With 8 pictures at 10 per second, age 1.25 gives frame 12: picture 4 when they go round,
    // else the last, 7.
    board.picture = frames_[extra.textureLoop ? frame % frames_.size() : std::min(frame, frames_.size() - 1)];
    board.color.a = FadeAt(age, life_, extra.fadeIn, extra.fadeOut);
    const Vec2 grown = Travelled(Vec2(extra.sizeVelocityX, extra.sizeVelocityY),
                                 Vec2(extra.sizeAccelerationX, extra.sizeAccelerationY), age);
    // Growth may be negative; the lower limit stops a shrinking board from turning inside out.
    Owner().SetLocalScale(Vec3(glm::max(size_ + grown, Vec2(0.001f)), 1));
    Owner().SetRotation(slope_.Lean() * RotationAt(age, turn));
}

Quat FxSequence::RotationAt(float age, const Quat& turn) const {
    static const Quat flat = FromEuler({90, 0, 0});
    const ZoSkillFxPartExtra& extra = Extra();
    const Vec3 spin = VectorOf(extra.rotationVelocity) * age;
    // Read from the right: the board is laid flat first, then spun about the vertical, so only the
    // y part of the spin counts on the ground.
    if (ground_) return turn * rotation_ * glm::angleAxis(spin.y, UpAxis) * flat;
    Quat facing = NoTurn;
    if (extra.fixedRotation)
        facing = turn * rotation_ * TurnXyz(glm::radians(VectorOf(extra.angles)));
    else if (const Camera* camera = EffectCamera())
        facing = extra.upright ? FromEuler({0, ToEuler(camera->Owner().Rotation()).y, 0})
                               : camera->Owner().Rotation();
    // Spin comes last in the product and so acts in the board's own axes, whichever way it faces.
    return facing * TurnEuler(spin);
}

}  // namespace ZoMobile
