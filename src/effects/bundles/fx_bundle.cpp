/*
 * Loads effect bundles by name and keeps them for later calls. Load picks the folder and the
 * parser by the name's prefix; Parse walks the slots of a binary file and gives each used one to a
 * RecordReader. The records carry no length, so a reader must consume exactly the bytes of its
 * version, even those of fields that nobody uses, or all that follows is read from the wrong
 * place.
 */
#include "effects/bundles/fx_bundle.h"

#include <map>

#include "base/log.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "content/content_resources.h"
#include "effects/fx_drawing.h"

namespace ZoMobile {

namespace {

using Part = ZoQ5FxBundle::Part;

/// One record. Its kind's version says which fields its tail has, the part's version those of its head.
class RecordReader {
public:
    // Holds the caller's reader by reference, so what a record consumes moves the position for the
    // next one.
    explicit RecordReader(ByteReader& in) : in_(in) {}

    // The head has to come first, since it reads the kind's version that the tails ask for. The
    // part is moved out at the end, so a reader serves for one record.
    Part Read(int type) {
        part_.Type = type;
        Head();
        if (type == ZoQ5FxBundle::Particle) ParticleTail();
        if (type == ZoQ5FxBundle::Board) BoardTail();
        if (type == ZoQ5FxBundle::BottomBoard) BottomBoardTail();
        if (type == ZoQ5FxBundle::Mesh) MeshTail();
        return std::move(part_);
    }

private:
    static constexpr std::size_t TextSize = 260;

    // The braces matter here and in Vector: they fix the reading order from left to right, which
    // the arguments of a call in parentheses do not.
    Vec2 Pair() { return Vec2{in_.F32(), in_.F32()}; }
    Vec3 Vector() { return Vec3{in_.F32(), in_.F32(), in_.F32()}; }
    std::string Key() {
        const std::string_view field = AsText(in_.Take(TextSize));
        // The field has a fixed size and the text ends at the first zero byte, or fills the field
        // if there is none. Whatever follows the zero is dropped.
        std::string path(field.substr(0, field.find('\0')));
        for (char& letter : path)
            if (static_cast<unsigned char>(letter) > 127) letter = '?';
        return ZoQ5FxBundle::TexKey(path);
    }
    /// What was added with each version of the kind from `first` on, and is not used.
    void SkipSince(int first, std::initializer_list<std::size_t> sizes) {
        // The sizes belong to consecutive versions, and the count goes up whether or not a size is
        // skipped. For kind 8 and a first of 6, the first three sizes are skipped.
        for (std::size_t size : sizes)
            if (kind_ >= first++) in_.Skip(size);
    }

    void Head() {
        part_.StartTime = in_.F32();
        kind_ = in_.U8();
        const int version = in_.U8();
        part_.Life = in_.F32();
        in_.Skip(version >= 3 ? 9 : 1);
        part_.Velocity = Vector();
        part_.Acceleration = Vector();
        part_.RotationVelocity = Vector();
        part_.OnGround = in_.U8();
        part_.Position = Vector();
        part_.TexCount = in_.I32();
        part_.TexFps = in_.F32();
        part_.TexKey = Key();
        if (version < 2) in_.Skip(4);
        part_.Src = BlendOfCode(in_.I32());
        part_.Dst = BlendOfCode(in_.I32());
        part_.FadeOut = in_.F32();
        part_.FadeIn = in_.F32();
        // These four bytes stand before the blends in versions below 2 and after the fades from 2
        // on, so a head has them in one place or the other.
        if (version >= 2) in_.Skip(4);
        if (version >= 4) in_.Skip(TextSize);
    }

    void ParticleTail() {
        constexpr int Spread = 1, Gather = 2;
        part_.ParticleMax = in_.I32();
        // Older kinds hold a single size, which becomes both ends of the range.
        part_.ParticleSize = kind_ >= 4 ? Pair() : Vec2(in_.F32());
        part_.ParticleLife = Pair();
        part_.ParticleRangeMin = Vector();
        part_.ParticleRangeMax = Vector();
        part_.ParticleCreateDelay = in_.F32();
        part_.ParticleCreateCount = in_.I32();
        // Decides what comes next: an angle, twelve unused bytes, or nothing for other values.
        const int emission = in_.I32();
        if (emission == Spread) part_.ParticleEmitAngle = in_.F32();
        if (emission == Gather) in_.Skip(12);
        part_.ParticleEmitDir = Vector();
        part_.ParticleVelocity = in_.F32();
        part_.ParticleAcceleration = in_.F32();
        part_.ParticleRotationVelocity = in_.F32();
        part_.ParticleGravity = in_.F32();
        if (in_.U8()) in_.Skip(std::size_t(in_.U32()) * 4);  // colours; a negative count passes the end
        if (in_.U8()) in_.Skip(4 + TextSize);
        if (kind_ >= 5) {
            part_.ParticleTextureRotationVelocity = in_.F32();
            part_.ParticleSizeVelocity = in_.F32();
            part_.ParticleSizeVelocityY = in_.F32();
        }
        SkipSince(6, {1, 1, 13, 8, 5, 12});
    }

    void BoardTail() {
        in_.Skip(4);
        part_.BoardSize = Pair();
        in_.Skip(1);
        part_.BoardRadius = in_.F32();
        if (kind_ >= 3) part_.BoardOnlyY = in_.U8();
        if (kind_ >= 4) {
            part_.BoardScaleVelocity = Pair();
            part_.BoardScaleAccel = Pair();
        }
        // A kind 9 board skips all five, 91 bytes in sum.
        SkipSince(5, {64, 1, 1, 13, 12});
    }

    void BottomBoardTail() {
        part_.BoardSize = Pair();
        part_.BoardScaleVelocity = Pair();
        in_.Skip(1);
        SkipSince(1, {4, 1, 1});
    }

    void MeshTail() {
        constexpr std::string_view Ending = ".q5shape";
        std::string& key = part_.ShapeKey = Key();
        // The ending is cut in whatever case it is written. Key has already replaced letters
        // beyond ASCII, so the lowered copy has the same length as the key.
        if (LowerInvariant(key).ends_with(Ending)) key.resize(key.size() - Ending.size());
        in_.Skip(21);
        SkipSince(2, {1, 12, 4});
        // Stands between the two skips because the scale came with version 5, after the additions
        // of 2 to 4 and before those of 6.
        if (kind_ >= 5) part_.MeshScale = Vector();
        SkipSince(6, {1, 1, 1, TextSize});
    }

    ByteReader& in_;
    Part part_;
    int kind_ = 0;
};

// Keyed by the full name with its prefix, so a cosmetic and a binary bundle of the same name stay
// apart.
LazyTable<std::map<std::string, std::shared_ptr<const ZoQ5FxBundle>>> cache;

}  // namespace

// Keeps the last folder and the file name: "a\b\c" becomes "b__c". A name without a folder comes
// back as it is.
std::string ZoQ5FxBundle::TexKey(std::string_view path) {
    const std::string slashed = Replaced(std::string(path), "\\", "/");
    const auto pieces = Split(slashed, '/');
    return pieces.size() < 2 ? slashed : fmt::format("{}__{}", pieces[pieces.size() - 2], pieces.back());
}

ZoQ5FxBundle ZoQ5FxBundle::Parse(ByteSpan file) {
    ByteReader in(file);
    // The first number chooses between 26 and 8 slots. The header is read outside the try, so a
    // short read here goes up to the caller instead of giving an empty bundle.
    const int records = in.I32() ? 26 : 8;
    in.Skip(9);
    ZoQ5FxBundle bundle;
    try {
        for (int i = 0; i < records && in.Remaining() >= 4; ++i) {
            const int type = in.I32();
            // A type out of range ends the walk, as the length of such a record is unknown. Type 0
            // is an empty slot of four bytes and the walk goes on.
            if (type < 0 || type > BottomBoard) break;
            if (type) bundle.Parts.push_back(RecordReader(in).Read(type));
        }
    } catch (const ShortRead&) {  // the parts before it stay
    }
    return bundle;
}

std::shared_ptr<const ZoQ5FxBundle> ZoQ5FxBundle::Load(const std::string& name) {
    constexpr std::string_view Cosmetic = "cos:";
    // Puts in an empty pointer before loading. A missing file or a failed parse leaves it there,
    // so later calls return null at once without trying or warning again.
    auto [place, first] = cache->try_emplace(name);
    if (!first) return place->second;
    const bool cosmetic = name.starts_with(Cosmetic);
    // "cos:hat" is looked up as "ZoCosmetics/fx/hat", a plain "hat" as "ZoPathosFX/fxb/hat".
    const auto file = ZoContentResources::Load<DataAsset>(
        cosmetic ? "ZoCosmetics/fx/" + name.substr(Cosmetic.size()) : "ZoPathosFX/fxb/" + name);
    try {
        if (file)
            place->second =
                std::make_shared<ZoQ5FxBundle>(cosmetic ? ParseCosmetic(file->Text()) : Parse(file->Data()));
    } catch (const std::runtime_error& error) {
        Log::Warn("ZOMOBILE_Q5FX_PARSE_FAIL: {} {}", name, error.what());
    }
    // May be null, which callers have to check.
    return place->second;
}

}  // namespace ZoMobile
