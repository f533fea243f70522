#include "engine/scene/fields.h"

namespace ZoMobile {
inline namespace Engine {

template <int Size>
static std::array<float, Size> Numbers(const JsonValue& json) {
    std::array<float, Size> numbers;
    FromJson(json, numbers);
    return numbers;
}

void FromJson(const JsonValue& json, Vec2& value) {
    auto [x, y] = Numbers<2>(json);
    value = {x, y};
}
void FromJson(const JsonValue& json, Vec3& value) {
    auto [x, y, z] = Numbers<3>(json);
    value = {x, y, z};
}
void FromJson(const JsonValue& json, Vec4& value) {
    auto [x, y, z, w] = Numbers<4>(json);
    value = {x, y, z, w};
}
void FromJson(const JsonValue& json, Quat& value) {
    Vec3 angles;
    FromJson(json, angles);
    value = FromEuler(angles);
}
void FromJson(const JsonValue& json, Rect& value) {
    auto [x, y, width, height] = Numbers<4>(json);
    value = {x, y, width, height};
}

}  // namespace Engine
}  // namespace ZoMobile
