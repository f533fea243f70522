/*
 * Draws a tinted picture on a square or a mesh. Collect copies the square and small meshes into a
 * batch shared by material and picture, and gives a larger mesh a draw call of its own.
 */
#include "engine/draw/renderers/board_renderer.h"

#include "engine/draw/gpu/draw_list.h"

namespace ZoMobile {
inline namespace Engine {

BoardRenderer& BoardRenderer::Make(SceneObject& object, Ref<Material> material, Ref<Mesh> mesh) {
    auto& board = object.Add<BoardRenderer>();
    board.SetMaterial(std::move(material));
    board.mesh = std::move(mesh);
    board.castsShadows = board.receivesShadows = false;
    return board;
}

Bounds BoardRenderer::Box() const {
    const Mat4& place = Owner().ToWorld();
    if (mesh) return mesh->Box().Moved(place);
    // The first two columns are the square's sides in the world, and half the sum of their sizes
    // reaches its corners. A side of 2 turned by 45 degrees about z gives 1.41 along x and y.
    return {Vec3(place[3]), (glm::abs(Vec3(place[0])) + glm::abs(Vec3(place[1]))) * 0.5f};
}

void BoardRenderer::Collect(DrawList& list) const {
    // Copying more each frame costs more than a draw call of its own.
    constexpr std::size_t MostJoinedVertices = 200;
    if (Materials().empty() || !Materials()[0]) return;
    const Mat4& place = Owner().ToWorld();
    if (!mesh) {
        list.BatchFor(Materials()[0], picture)
            .AddQuad(Vec3(place[3]), Vec3(place[0]) * 0.5f, Vec3(place[1]) * 0.5f, color);
    } else if (mesh->Data().vertices.size() <= MostJoinedVertices) {
        list.BatchFor(Materials()[0], picture).AddMesh(*mesh, place, color);
    } else {
        static const Property mainPicture("_BaseMap"), tint("_BaseColor");
        // A draw call of its own takes picture and tint from the renderer's overrides, so they are
        // written there, although Collect is const.
        auto& values = const_cast<PropertySet&>(overrides);
        if (picture) values.Set(mainPicture, picture);
        values.Set(tint, color);
        list.Add(*this, *mesh, place);
    }
}

}  // namespace Engine
}  // namespace ZoMobile
