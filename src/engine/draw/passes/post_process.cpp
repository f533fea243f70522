/*
 * Turns a finished picture into what the screen shows. If the look has bloom, the bright parts are
 * shrunk step by step, then brought back up while each size is mixed with the blurred smaller one.
 * A last pass adds that glow to the picture, adjusts and tone maps it, and draws it into the given
 * part of the screen. The materials and the in-between pictures are shared by all calls, so each
 * call sets every value the last pass reads.
 */
#include "engine/draw/passes/post_process.h"

#include <GLES3/gl3.h>
#include <array>
#include <cmath>

#include "base/numbers.h"
#include "engine/draw/gpu/blit.h"
#include "engine/draw/gpu/gpu.h"

namespace ZoMobile {
inline namespace Engine {

namespace {

// Worlds are lit in the values that the screen shows; these passes work on amounts of light.
constexpr auto Amounts = R"(
vec3 ToLight(vec3 shown) { return pow(clamp(shown, 0.0, 16.0), vec3(2.2)); }
vec3 ToShown(vec3 light) { return pow(max(light, 0.0), vec3(1.0 / 2.2)); }
)";

// _Step is how far apart the four points lie that are averaged. The first pass keeps what is above the
// threshold; on the way back up, each size is mixed with the blurred smaller one.
constexpr auto BloomCode = R"(
vec4 Surface() {
    vec3 color = (texture(_BaseMap, Uv + _Step.xy).rgb + texture(_BaseMap, Uv - _Step.xy).rgb +
                  texture(_BaseMap, Uv + _Step.zw).rgb + texture(_BaseMap, Uv - _Step.zw).rgb) * 0.25;
#ifdef FIRST
    color = min(ToLight(color), 8.0);
    float brightest = max(color.r, max(color.g, color.b));
    float knee = _Threshold * 0.5 + 0.0001;
    float soft = clamp(brightest - _Threshold + knee, 0.0, 2.0 * knee);
    color *= max(brightest - _Threshold, soft * soft / (4.0 * knee)) / max(brightest, 0.0001);
#endif
#ifdef UP
    color = mix(texture(_Sharper, Uv).rgb, color, _Scatter);
#endif
    return vec4(color, 1);
}
)";

// _Adjust: exposure, contrast and saturation as factors. _Vignette: reach and hardness.
constexpr auto FinalCode = R"(
vec3 Filmic(vec3 color) {
    color = mat3(0.59719, 0.076, 0.0284, 0.35458, 0.90834, 0.13383, 0.04823, 0.01566, 0.83777) * color;
    color = (color * (color + 0.0245786) - 0.000090537) / (color * (0.983729 * color + 0.432951) + 0.238081);
    return mat3(1.60475, -0.10208, -0.00327, -0.53108, 1.10813, -0.07276, -0.07367, -0.00605, 1.07602) * color;
}
// Leaves all but the brightest as it is.
vec3 Shoulder(vec3 color) {
    vec3 over = max(color - 0.6, 0.0);
    return min(color, 0.6) + over / (1.0 + over * 2.5);
}
vec4 Surface() {
    vec3 color = ToLight(texture(_BaseMap, Uv).rgb) + texture(_Bloom, Uv).rgb * _BloomTint.rgb;
#ifdef VIGNETTE
    vec2 aside = (Uv - 0.5) * _Vignette.x;
    color *= mix(_VignetteColor.rgb, vec3(1), pow(max(1.0 - dot(aside, aside), 0.0), _Vignette.y));
#endif
    color *= _Adjust.x;
#ifdef CONTRAST
    color = 0.18 * pow(max(color, 0.0) / 0.18, vec3(_Adjust.y));
#endif
    color *= _Filter.rgb;
    color = max(mix(vec3(dot(color, vec3(0.2126, 0.7152, 0.0722))), color, _Adjust.z), 0.0);
#ifdef FILMIC
    color = Filmic(color);
#endif
#ifdef SHOULDER
    color = Shoulder(color);
#endif
    return vec4(ToShown(color), 1);
}
)";

/// Made once, and given other values from pass to pass.
struct Passes {
    // Steps of the glow. A picture of 1920 x 1080 gives 480 x 270, 240 x 135, 120 x 67, 60 x 33
    // and 30 x 16.
    static constexpr std::size_t Sizes = 5;

    // Three materials share the bloom shader and differ in keywords: the first has FIRST, the
    // second none, the third UP. Amounts goes before both codes because they call its functions.
    Passes() {
        const Ref<Texture> none;
        const Shader& bloom = Shader::Register({.name = "Hidden/Bloom",
                                                .properties = {{"_BaseMap", none},
                                                               {"_Sharper", none},
                                                               {"_Step", Vec4(0)},
                                                               {"_Threshold", 1.0f},
                                                               {"_Scatter", 0.7f}},
                                                .keywords = {"FIRST", "UP"},
                                                .code = std::string(Amounts) + BloomCode});
        first = MakeAsset<Material>(bloom);
        first->SetKeyword("FIRST", true);
        down = MakeAsset<Material>(bloom);
        up = MakeAsset<Material>(bloom);
        up->SetKeyword("UP", true);
        last =
            MakeAsset<Material>(Shader::Register({.name = "Hidden/Final",
                                                  .properties = {{"_BaseMap", none},
                                                                 {"_Bloom", none},
                                                                 {"_BloomTint", Vec4(0)},
                                                                 {"_Adjust", Vec4(1)},
                                                                 {"_Filter", Vec4(1)},
                                                                 {"_Vignette", Vec4(0)},
                                                                 {"_VignetteColor", Vec4(0)}},
                                                  .keywords = {"VIGNETTE", "CONTRAST", "FILMIC", "SHOULDER"},
                                                  .code = std::string(Amounts) + FinalCode}));
    }

    Ref<Material> first, down, up, last;
    // The way down fills `smaller`; the way up writes `blurred`, where the same index has the same
    // size.
    std::array<Ref<RenderTexture>, Sizes> smaller, blurred;
};

const Property& MainPicture() {
    static const Property name("_BaseMap");
    return name;
}

/// Averages four points of `from`, so many of its pixels away from the middle.
void Blur(Material& pass, const Ref<RenderTexture>& from, float reach, Ref<RenderTexture>& to, Vec2 size) {
    // The target needs half floats because the glow holds light up to 8, which eight bits would
    // cut off at 1.
    static const Property step("_Step");
    RenderTexture::Fit(to, size, {.halfFloat = true, .depth = false});
    // From pixels to shares of the picture: a reach of 1 on a width of 480 is 1/480.
    const Vec2 way = reach / from->Size();
    pass.Set(MainPicture(), Ref<Texture>(from));
    // The two halves are the two diagonals. The shader goes both ways along each, which gives the
    // four corners of a square.
    pass.Set(step, Vec4(way, way.x, -way.y));
    Blit(pass, *to);
}

/// Begins at a quarter of the picture's size: a glow has no detail, and a phone pays for each pixel.
Ref<RenderTexture> Bloom(Passes& passes, const Ref<RenderTexture>& picture, const PostLook& look) {
    static const Property threshold("_Threshold"), scatter("_Scatter"), sharper("_Sharper");
    // Never less than one pixel, so that a tiny or very flat picture still has a valid size at the
    // last step.
    auto shrunk = [](Vec2 size, float by) { return glm::max(glm::floor(size / by), Vec2(1)); };
    auto& smaller = passes.smaller;
    // The threshold is given as a shown value but compared with light, so it is converted too: 0.9
    // becomes about 0.79. The shader fades the glow in from half of that to one and a half times
    // it, so no hard edge appears.
    passes.first->Set(threshold, std::pow(std::max(look.bloomThreshold, 0.0f), 2.2f));
    Blur(*passes.first, picture, 1, smaller[0], shrunk(picture->Size(), 4));
    for (std::size_t i = 1; i < Passes::Sizes; ++i)
        Blur(*passes.down, smaller[i - 1], 1, smaller[i], shrunk(smaller[i - 1]->Size(), 2));
    // The ends are kept off 0 and 1, so that both the sharper and the blurred picture have a share
    // at each size: a scatter of 0.7 gives 0.68.
    passes.up->Set(scatter, Lerp(0.05f, 0.95f, look.bloomScatter));
    Ref<RenderTexture> glow = smaller.back();
    // The index runs 3, 2, 1, 0, as the smallest size is the starting glow. After each step the
    // picture just written becomes the source of the next.
    for (std::size_t i = Passes::Sizes - 1; i-- > 0; glow = passes.blurred[i]) {
        // The sharper picture is read while `blurred` is written: a texture must not be read while
        // it is the target.
        passes.up->Set(sharper, Ref<Texture>(smaller[i]));
        Blur(*passes.up, glow, 0.6f, passes.blurred[i], smaller[i]->Size());
    }
    return glow;
}

// Negative parts are cut off first, because a power of a negative number with such an exponent is
// not a number. Half, as shown, is about 0.22 of the light.
Vec4 ToLight(const Color& shown) { return glm::pow(glm::max(shown, Vec4(0)), Vec4(2.2f)); }

}  // namespace

bool PostProcess(const Ref<RenderTexture>& picture, const PostLook& look, const Rect& onto) {
    static Passes passes;
    static const Property bloom("_Bloom"), bloomTint("_BloomTint"), adjust("_Adjust"), filter("_Filter"),
        vignette("_Vignette"), vignetteColor("_VignetteColor");
    Material& last = *passes.last;
    const bool glows = look.bloomIntensity > 0;
    last.Set(MainPicture(), Ref<Texture>(picture));
    // Without bloom the passes are skipped and the picture of an earlier call is let go. The zero
    // tint below then keeps whatever is sampled out of the sum.
    last.Set(bloom, Ref<Texture>(glows ? Bloom(passes, picture, look) : nullptr));
    last.Set(bloomTint, glows ? ToLight(look.bloomTint) * look.bloomIntensity : Vec4(0));
    // As factors: an exposure of 1 gives 2 and -1 gives 0.5, a contrast of 50 gives the exponent
    // 1.5, and a saturation of -100 gives 0, which is grey.
    last.Set(adjust, Vec4(std::exp2(look.exposure), 1 + look.contrast / 100, 1 + look.saturation / 100, 0));
    last.Set(filter, ToLight(look.filter));
    // A vignette of 0.4 reaches 1.2, so a corner lies 0.6 aside each way and keeps 1 - 0.72 = 0.28
    // at the exponent 1 that a smoothness of 0.2 gives. The least exponent avoids zero to the
    // power of zero, which GLSL leaves undefined.
    last.Set(vignette, Vec4(look.vignette * 3, std::max(look.vignetteSmoothness * 5, 0.01f), 0, 0));
    last.Set(vignetteColor, ToLight(look.vignetteColor));
    last.SetKeyword("VIGNETTE", look.vignette > 0);
    last.SetKeyword("CONTRAST", look.contrast != 0);
    last.SetKeyword("FILMIC", look.tonemap == Tonemap::Aces);
    // The shoulder leaves light up to 0.6 alone and bends the rest towards 1: light of 1 becomes
    // 0.6 + 0.4 / 2 = 0.8. With no tone mapping both keywords are off.
    last.SetKeyword("SHOULDER", look.tonemap == Tonemap::Neutral);
    // This must follow Bloom, whose passes draw into targets of their own.
    Gpu::Target(nullptr);
    glViewport(int(onto.x), int(onto.y), int(onto.width), int(onto.height));
    return Cover(last);
}

}  // namespace Engine
}  // namespace ZoMobile
