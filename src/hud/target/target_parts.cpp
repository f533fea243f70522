/*
 * Builds a reduced copy of the target bar's layout that holds the parts the bar shows.
 * TargetBarParts looks up each part by its id and hands it to a small function that decides what
 * of its subtree survives; the order in which parts are added is their order from back to front.
 * CutRim works later, on the scene objects, and trims the sprites that come from the bar's own
 * sheet.
 */
#include "hud/target/target_parts.h"

#include "base/text.h"
#include "engine/canvas/image.h"
#include "engine/draw/renderers/sprite.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

namespace {

using Node = ZoUif::Node;
using Type = ZoUif::NodeType;

// Keeps id and place but drops pictures and children, so callers add back exactly what they want.
Node Group(const Node& node, Type type = Type::Base) {
    return {.type = type, .id = node.id, .rect = node.rect};
}

Node Alone(const Node& node) {
    Node alone = node;
    alone.children.clear();
    return alone;
}

const Node* FirstPicture(const Node& node, std::uint32_t number) {
    for (const Node& child : node.children)
        if (child.type == Type::Image && child.reserved == number) return &child;
    return nullptr;
}

Node Frame(const Node& node) {
    Node frame = Group(node);
    for (const Node& child : node.children)
        if (child.type == Type::Image) frame.children.push_back(Alone(child));
    // Kept as an empty group: its place is still needed, its contents are not. It may lie deeper
    // than the direct children that the loop goes through.
    if (const Node* mark = node.Find("mark_pos")) frame.children.push_back(Group(*mark));
    return frame;
}

/// The empty track, over it what was just lost, and what is left in front.
Node LifeBar(const Node& node) {
    constexpr std::uint32_t Track = 0, Trail = 2, Fill = 1;
    Node life = Group(node, Type::Progress);
    // Not in numeric order: later children lie in front, so the fill has to come last.
    for (std::uint32_t number : {Track, Trail, Fill})
        if (const Node* picture = FirstPicture(node, number)) life.children.push_back(Alone(*picture));
    return life;
}

Node Drops(const Node& node) {
    Node drops = Group(node);
    for (const Node& child : node.children)
        if (child.type == Type::Image && drops.children.empty()) drops.children.push_back(Alone(child));
    return drops;
}

}  // namespace

Node TargetBarParts(const Node& layout) {
    constexpr int Frames = 12;
    Node parts = Group(layout);
    // An id that the layout lacks is passed over, so the result may have fewer parts. As take is a
    // plain function pointer, the lambdas given here cannot capture anything.
    auto add = [&](const std::string& id, Node (*take)(const Node&)) {
        if (const Node* node = layout.Find(id)) parts.children.push_back(take(*node));
    };
    for (int frame = 0; frame < Frames; ++frame) add("frame_" + std::to_string(frame), Frame);
    for (const char* id : {"base_mon_hp_level", "base_mon_hp_level_long", "base_player_hp_state"})
        add(id, [](const Node& node) {
            Node group = Group(node);
            // Each child of the group becomes a life bar of its own, in the order of the layout.
            for (const Node& child : node.children) group.children.push_back(LifeBar(child));
            return group;
        });
    for (const char* id : {"cover", "name"}) add(id, Alone);
    add("Text_Health", [](const Node& node) {
        Node numbers = Alone(node);
        numbers.color = Color(1);
        return numbers;
    });
    add("Btn_Drops", Drops);
    return parts;
}

// Takes one pixel off each side: an area of 64 by 16 at (10, 20) becomes 62 by 14 at (11, 21). It
// starts from the sprite the image has now, so a second call on the same object would cut again.
void CutRim(const Node& node, SceneObject& object) {
    constexpr float Rim = 1, Least = 3;  // beside the half pixel that all layouts of the HUD lose
    auto* image = object.Get<Image>();
    const Ref<Sprite> whole = image ? image->GetSprite() : nullptr;
    if (!whole || !ContainsIgnoringCase(node.texture, "re_target_bar")) return;
    const Rect& area = whole->Pixels();
    // Areas of 3 pixels or less either way stay whole, as the cut would leave next to nothing.
    if (area.width <= Least || area.height <= Least) return;
    image->SetSprite(Sprite::Make(whole->Picture(),
                                  {area.x + Rim, area.y + Rim, area.width - 2 * Rim, area.height - 2 * Rim}));
}

}  // namespace ZoMobile
