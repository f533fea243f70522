/*
 * Grows all plants from fixed seeds and packs each as a mesh with an object template. A Gardener
 * gathers tubes of wood and cards of leaves, the functions for the kinds of plant decide where
 * these go, and Grown joins them into one mesh. Trees builds the list at its first call and keeps
 * it; FindTree and AddTrees read from there. AddTrees tells meadows from the rest by their lack of
 * wood, so a kind that calls Wood even once is treated as a tree or bush.
 */
#include "tools/zones/trees.h"

#include <algorithm>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>
#include <random>

#include "base/json.h"
#include "tools/drawing/model.h"
#include "tools/zones/files.h"

namespace ZoMobile::Tools {

namespace {

// Collects the geometry of one plant. Wood and leaves share the vertices but have index lists of
// their own, so that each can become a part with its own material. All randomness comes from one
// row of dice: a roll added or removed changes everything that is rolled after it for that plant.
class Gardener {
public:
    explicit Gardener(std::uint32_t seed) : dice_(seed) {}
    // The output of mt19937 is laid down by the C++ standard, that of the standard distributions
    // is not, hence the division by hand. Both 0 and 1 can come up.
    float Roll() { return float(dice_() & 0xFFFF) / 65535; }
    Vec3 RollBall() {
        Vec3 way;
        // Points outside the unit ball are rolled again, since the corners of the cube would
        // otherwise favour slanting directions. Those nearer than 0.1 to the middle go too, so
        // that callers can normalize the result.
        do way = Vec3(Roll(), Roll(), Roll()) * 2.0f - 1.0f;
        while (glm::dot(way, way) > 1 || glm::dot(way, way) < 0.01f);
        return way;
    }

    // An open tube that tapers from one radius to the other, without caps. The two ends must
    // differ, or there is no direction to normalize.
    void Wood(Vec3 from, Vec3 to, float radius, float topRadius, int sides = 6) {
        const Vec3 along = glm::normalize(to - from);
        // The helper vector is slanted so that upright and level wood both give a usable cross
        // product. Only wood running exactly along it would give zero.
        const Vec3 side = glm::normalize(glm::cross(along, Vec3(0.13f, 0.1f, 1)));
        const Vec3 front = glm::cross(side, along);
        const auto first = std::uint32_t(mesh.vertices.size());
        for (int end = 0; end < 2; ++end)
            for (int i = 0; i <= sides; ++i) {
                // The last corner repeats the first with u = 1 instead of 0, so that the bark does
                // not run backwards across the final side. Six sides thus take 7 vertices at each
                // end.
                const float angle = glm::two_pi<float>() * float(i) / float(sides);
                const Vec3 out = side * std::cos(angle) + front * std::sin(angle);
                const float length = glm::distance(from, to);
                Add((end ? to : from) + out * (end ? topRadius : radius), out,
                    {float(i) / float(sides), end ? length / 2.5f : 0}, Color(Vec3(end ? 0.9f : 0.62f), 1));
            }
        const auto ring = std::uint32_t(sides + 1);
        for (std::uint32_t i = 0; i < std::uint32_t(sides); ++i) {
            const std::uint32_t a = first + i, b = a + ring;
            // Tests the first triangle of the side against the normal and picks the order of
            // corners by it, so that the faces look outwards whichever way the wood runs.
            const bool outward = glm::dot(glm::cross(mesh.vertices[b] - mesh.vertices[a],
                                                     mesh.vertices[b + 1] - mesh.vertices[a]),
                                          mesh.normals[a]) > 0;
            if (outward)
                wood.insert(wood.end(), {a, b, b + 1, a, b + 1, a + 1});
            else
                wood.insert(wood.end(), {a, b + 1, b, a, a + 1, b + 1});
        }
    }

    /// A card with a twig on it. It is lit like the crown's surface there.
    void Twig(Vec3 at, Vec3 up, Vec3 right, Vec3 normal, Vec3 tint, float sway) {
        const auto first = std::uint32_t(mesh.vertices.size());
        // Right and up reach from the middle to the edges, so the card is twice as long each way.
        // Its front looks along up x right: turning the sign of one of them turns the card around.
        const Vec2 corners[] = {{-1, -1}, {-1, 1}, {1, 1}, {1, -1}};
        for (Vec2 corner : corners)
            Add(at + right * corner.x + up * corner.y, normal, corner * 0.5f + 0.5f, Color(tint, sway));
        for (std::uint32_t corner : {0, 1, 2, 0, 2, 3}) leaves.push_back(first + corner);
    }

    /// A ball of twigs.
    void Ball(Vec3 center, Vec3 crown, float radius, float lowest, float highest, int twigs, Vec3 tint) {
        for (int i = 0; i < twigs; ++i) {
            const Vec3 way = glm::normalize(RollBall());
            // Twigs sit between 0.55 and 0.9 of the radius, which leaves the middle of the ball
            // hollow.
            const Vec3 at = center + way * radius * (0.55f + 0.35f * Roll());
            const Vec3 right = glm::normalize(glm::cross(way, RollBall()));
            // Up is square to right, and the card faces roughly away from the centre. The added
            // roll tilts it, so that the cards do not form a smooth shell.
            const Vec3 up = glm::normalize(glm::cross(right, way + RollBall() * 0.5f));
            // Half the edge of a card. In a ball of radius 2 the cards are 1.84 to 2.48 across and
            // overlap.
            const float size = radius * (0.46f + 0.16f * Roll());
            // Mostly the direction away from the whole crown, not the card's own, so that many
            // flat cards are shaded like one round body.
            const Vec3 normal = glm::normalize(glm::normalize(at - crown) + way * 0.6f + Vec3(0, 0.25f, 0));
            // Dark inside and below, light at the top.
            const float light = glm::mix(0.5f, 1.12f, glm::smoothstep(lowest, highest, at.y + way.y * 0.5f));
            Twig(at, up * size, right * size, normal, tint * light * (0.9f + 0.2f * Roll()), 0.6f);
        }
    }

    // The first part is the wood, even when it is empty, the second the leaves; AddTrees lists the
    // materials in the same order. A bush has 24 indices of wood and 3 * 15 * 6 = 270 of leaves,
    // so its parts are {0, 24} and {24, 270}.
    MeshData Grown() {
        mesh.indices = wood;
        mesh.indices.insert(mesh.indices.end(), leaves.begin(), leaves.end());
        mesh.parts = {{0, std::uint32_t(wood.size())},
                      {std::uint32_t(wood.size()), std::uint32_t(leaves.size())}};
        return mesh;
    }

    MeshData mesh;
    std::vector<std::uint32_t> wood, leaves;

private:
    void Add(Vec3 place, Vec3 normal, Vec2 uv, Color tint) {
        mesh.vertices.push_back(place);
        mesh.normals.push_back(normal);
        mesh.uvs.push_back(uv);
        mesh.tints.push_back(tint);
    }
    std::mt19937 dice_;
};

// A trunk in two pieces up to a fork, six boughs from there and a ball of leaves at the end of
// each, with two more balls to fill the middle. That makes 8 balls of 12 cards.
Tree Broad(const std::string& name, std::uint32_t seed, float height, float width, Vec3 tint) {
    Gardener gardener(seed);
    Tree tree{.name = name, .leaves = "leaves", .trunk = 0.045f * height};
    const float fork = height * 0.34f;
    const Vec3 crown(0, height * 0.66f, 0), top(0.25f, fork, 0.1f);
    // Starts below the ground, so that no gap shows on a slope.
    gardener.Wood({0, -0.6f, 0}, {0.05f, 0.5f, 0}, tree.trunk * 1.7f, tree.trunk * 1.05f, 7);
    gardener.Wood({0.05f, 0.5f, 0}, top, tree.trunk * 1.05f, tree.trunk * 0.75f, 7);
    const int boughs = 6;
    for (int i = 0; i < boughs; ++i) {
        // Each bough may stray by half of its sixth of the circle, so neighbours stay at least 30
        // degrees apart.
        const float angle = glm::two_pi<float>() * (float(i) + 0.5f * gardener.Roll()) / boughs;
        const float away = width * (0.44f + 0.12f * gardener.Roll());
        const Vec3 end = crown + Vec3(std::sin(angle) * away, height * (gardener.Roll() * 0.26f - 0.17f),
                                      std::cos(angle) * away);
        // The bough stops at 85 percent of the way, so its tip is hidden among the leaves around
        // its end.
        gardener.Wood(top, glm::mix(top, end, 0.85f), tree.trunk * 0.5f, tree.trunk * 0.12f, 4);
        tree.crown.emplace_back(end, width * 0.40f);
    }
    tree.crown.emplace_back(crown + Vec3(0.1f, height * 0.15f, 0), width * 0.48f);
    tree.crown.emplace_back(crown, width * 0.5f);
    for (const Vec4& ball : tree.crown)
        gardener.Ball(Vec3(ball), crown - Vec3(0, height * 0.1f, 0), ball.w, height * 0.4f, height * 0.95f,
                      12, tint);
    tree.mesh = gardener.Grown();
    return tree;
}

/// Poplars and cypresses.
Tree Slender(const std::string& name, std::uint32_t seed, float height, float width, Vec3 tint) {
    // One straight trunk with seven balls threaded on it, from 0.16 to 0.92 of the height.
    Gardener gardener(seed);
    Tree tree{.name = name, .leaves = "birch_leaves", .trunk = 0.022f * height};
    gardener.Wood({0, -0.6f, 0}, {0, height * 0.85f, 0}, tree.trunk, tree.trunk * 0.2f, 6);
    for (int i = 0; i < 7; ++i) {
        const float up = 0.16f + 0.76f * float(i) / 6;
        // The sine makes the crown widest at about two thirds of the height and narrow at both
        // ends; the 0.25 keeps the ends from vanishing. For the poplar, 2.9 wide, the fifth ball
        // has the full 1.45 + 0.25 = 1.7.
        const float radius =
            width * 0.5f * std::sin(glm::pi<float>() * std::pow(1 - up * 0.93f, 0.7f)) + 0.25f;
        tree.crown.emplace_back(0, height * up, 0, radius);
        gardener.Ball({0, height * up, 0}, {0, height * up - 0.5f, 0}, radius * 1.15f, -height * 0.5f, height,
                      9, tint);
    }
    tree.mesh = gardener.Grown();
    return tree;
}

Tree Pine(const std::string& name, std::uint32_t seed, float height, float width, Vec3 tint) {
    Gardener gardener(seed);
    Tree tree{.name = name, .leaves = "needles", .trunk = 0.022f * height};
    gardener.Wood({0, -0.6f, 0}, {0, height * 0.97f, 0}, tree.trunk, 0.03f, 6);
    constexpr int rings = 10;
    for (int ring = 0; ring < rings; ++ring) {
        const float up = float(ring) / rings, y = height * (0.2f + 0.77f * up);
        // Rings get shorter towards the top. For a pine 5.4 wide and a middling roll, the lowest
        // reaches 3.0 and the highest about 0.58.
        const float reach = width * 0.5f * (1.04f - up) * (0.92f + 0.16f * gardener.Roll()) + 0.2f;
        const int branches = ring > 7 ? 5 : 8;
        for (int i = 0; i < branches; ++i) {
            // The share of the ring number turns each ring against the one below, so that branches
            // do not stand in columns.
            const float angle = glm::two_pi<float>() *
                                (float(i) + 0.37f * float(ring) + 0.3f * gardener.Roll()) / float(branches);
            const Vec3 out(std::sin(angle), 0, std::cos(angle)), side(out.z, 0, -out.x);
            // Low branches hang more: the downward share falls from 0.42 in the first ring to 0.15
            // in the last.
            const Vec3 droop = glm::normalize(out - Vec3(0, 0.42f - 0.3f * up, 0));
            const Vec3 tilted = glm::normalize(side + Vec3(0, (gardener.Roll() - 0.5f) * 0.9f, 0));
            const float light = 0.55f + 0.5f * up + 0.15f * gardener.Roll();
            // The picture's twigs grow from its upper border, which is at the trunk.
            gardener.Twig(Vec3(0, y, 0) + droop * reach * 0.5f, -droop * reach * 0.54f,
                          tilted * reach * 0.46f, glm::normalize(out + Vec3(0, 0.6f, 0)), tint * light,
                          0.35f);
        }
        if (ring % 2 == 0) tree.crown.emplace_back(0, y - 0.2f, 0, reach * 0.72f);
    }
    tree.mesh = gardener.Grown();
    return tree;
}

Tree Bush(const std::string& name, std::uint32_t seed, float size, Vec3 tint) {
    Gardener gardener(seed);
    Tree tree{.name = name, .leaves = "birch_leaves", .trunk = 0};
    // This stem also keeps the wood part from being empty, without which AddTrees would take the
    // bush for a meadow.
    gardener.Wood({0, -0.3f, 0}, {0, size * 0.4f, 0}, 0.05f, 0.03f, 4);
    for (int i = 0; i < 3; ++i) {
        // 2.1 radians are about a third of a turn, so the three balls stand evenly around the
        // stem.
        const Vec3 at = Vec3(std::sin(float(i) * 2.1f) * size * 0.4f, size * 0.36f,
                             std::cos(float(i) * 2.1f) * size * 0.4f);
        tree.crown.emplace_back(at, size * 0.42f);
        gardener.Ball(at, {0, 0, 0}, size * 0.5f, -size * 0.3f, size * 0.9f, 15, tint);
    }
    tree.mesh = gardener.Grown();
    return tree;
}

/// A few steps of meadow. Copies lie on the ground as it slopes.
Tree Meadow(const std::string& name, const char* leaves, std::uint32_t seed, int tufts, float across,
            Vec3 tint) {
    Gardener gardener(seed);
    Tree tree{.name = name, .leaves = leaves, .trunk = 0};
    for (int i = 0; i < tufts; ++i) {
        const Vec2 at = (Vec2(gardener.Roll(), gardener.Roll()) - 0.5f) * across;
        // Half a turn covers all directions, as cards are laid for both sides. The height is half
        // that of a card, which is sunk by 0.04: tufts rise 0.40 to 0.84 above the ground.
        const float turn = gardener.Roll() * 3.14f, height = 0.22f + 0.22f * gardener.Roll();
        const Vec3 color = tint * (0.8f + 0.4f * gardener.Roll());
        for (int card = 0; card < 2; ++card) {
            const float angle = turn + float(card) * 1.57f;
            // A card for each side, so that both are lit from above.
            for (float side : {-1.5f, 1.5f})
                gardener.Twig({at.x, height - 0.04f, at.y}, {0, height, 0},
                              Vec3(std::cos(angle), 0, std::sin(angle)) * height * side, {0, 1, 0}, color, 1);
        }
    }
    tree.mesh = gardener.Grown();
    return tree;
}

}  // namespace

const std::vector<Tree>& Trees() {
    // Built once and not changed afterwards, so the pointers that FindTree hands out stay good.
    static const std::vector<Tree> trees = {
        Broad("oak", 1, 9.5f, 6.4f, {0.80f, 0.92f, 0.46f}),
        Broad("old_oak", 2, 13, 9.5f, {0.70f, 0.86f, 0.42f}),
        Broad("maple", 3, 8, 5.2f, {1.25f, 0.78f, 0.34f}),
        Slender("poplar", 4, 13, 2.9f, {0.72f, 0.88f, 0.44f}),
        Slender("birch", 5, 8.5f, 3.8f, {1.0f, 0.98f, 0.46f}),
        Pine("pine", 6, 12, 5.4f, {0.50f, 0.70f, 0.44f}),
        Pine("young_pine", 7, 7, 3.8f, {0.56f, 0.76f, 0.46f}),
        Bush("bush", 8, 1.7f, {0.74f, 0.88f, 0.42f}),
        Meadow("meadow", "blades", 9, 80, 10, {0.54f, 0.66f, 0.36f}),
        Meadow("flowers", "flowers", 10, 44, 10, {0.72f, 0.8f, 0.56f}),
        Meadow("flower_bed", "bed_flowers", 11, 26, 4, {0.86f, 0.88f, 0.62f}),
    };
    return trees;
}

const Tree* FindTree(const std::string& name) {
    auto found =
        std::find_if(Trees().begin(), Trees().end(), [&](const Tree& tree) { return tree.name == name; });
    return found == Trees().end() ? nullptr : &*found;
}

void AddTrees(Pack& pack) {
    for (const Tree& tree : Trees()) {
        const std::string path = "Zones/Trees/" + tree.name;
        const bool meadow = tree.mesh.parts[0].indexCount == 0;
        MeshData mesh = tree.mesh;
        // The empty wood part goes, so that the one part left matches the one material given
        // below.
        if (meadow) mesh.parts = {mesh.parts[1]};
        AddMesh(pack, path, mesh);
        JsonValue object = JsonValue::Members();
        object.Set("layer", meadow ? 9 : 8);
        JsonValue parts = JsonValue::Array();
        const std::string leaves = std::string("Zones/Materials/") + tree.leaves;
        JsonValue drawn = Drawn(path, meadow ? std::vector<std::string>{leaves}
                                             : std::vector<std::string>{"Zones/Materials/bark", leaves});
        if (meadow) drawn.Set("castsShadows", false);
        parts.Add(std::move(drawn));
        // Bushes and meadows have a trunk of 0 and get no collider, so one can walk through them
        // and the search for ways does not see them.
        if (tree.trunk > 0) {
            JsonValue trunk = JsonValue::Members();
            trunk.Set("type", "CapsuleCollider");
            // With a height of 4 the capsule spans -0.5 to 3.5, so it also reaches into ground
            // that falls away.
            trunk.Set("center", Numbers({0, 1.5f, 0}));
            trunk.Set("radius", double(tree.trunk * 1.15f));
            trunk.Set("height", 4.0);
            parts.Add(trunk);
        }
        object.Set("components", parts);
        AddJson(pack, path + ".object.json", object);
    }
}

}  // namespace ZoMobile::Tools
