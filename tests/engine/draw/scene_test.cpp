/*
 * Draws small scenes and checks depth, culling, light, transparency, shaders, fog, worlds, shared
 * draw calls and levels of detail. The fixture holds the screen and the camera; Put adds a mesh
 * with a material of its own, Frame runs one step of the frame loop, and At reads what the last
 * step left on the screen. Pixel positions often come from the camera's ToScreen, so they follow
 * its projection. Some checks go past the screen and build a DrawList, read a render texture or
 * look at the counts in Graphics::Drawn. The mesh tests at the end need neither window nor camera.
 */
#include <gmock/gmock.h>

#include "base/errors.h"
#include "engine/draw/drawing.h"
#include "engine/draw/gpu/draw_list.h"
#include "engine/draw/passes/pipeline.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/draw/shapes.h"
#include "engine/scene/frame_loop.h"
#include "engine/scene/scene.h"
#include "tests/engine/draw/screen.h"

namespace ZoMobile {
namespace {

const Color Red(1, 0, 0, 1), Green(0, 1, 0, 1), Blue(0, 0, 1, 1), Black(0, 0, 0, 1);

/// A camera at the origin that looks north over black ground, on a screen of 320 x 240.
class Scene3D : public testing::Test {
protected:
    Scene3D() {
        camera = &SceneObject::Make("Camera").Add<Camera>();
        camera->clear = ClearTo::Color;
        Drawing::Start();
    }
    // Resets the frame loop before the screen, a member, is destroyed.
    ~Scene3D() override { FrameLoop::Reset(); }

    // Returns the renderer so that a test can go on to move, scale or relayer its owner. The mesh
    // may be null when only the material is wanted, as the test with the figures does.
    MeshRenderer& Put(Ref<Mesh> mesh, Vec3 place, Color color, const char* shader = "Unlit") {
        auto& renderer = SceneObject::Make("Thing").Add<MeshRenderer>();
        renderer.Owner().SetPosition(place);
        renderer.mesh = std::move(mesh);
        auto material = Material::Make(shader);
        material->Set("_BaseColor", color);
        renderer.SetMaterial(material);
        return renderer;
    }
    Color At(int x, int y) { return screen.At(x, y); }
    void Frame(const std::string& name = "frame") {
        FrameLoop::Step();
        screen.Save(name);
    }

    TestScreen screen;
    // Belongs to its scene object; the fixture only points at it.
    Camera* camera;
};

TEST_F(Scene3D, ThingsStandWhereTheyAreAndNearOnesInFront) {
    Put(Shapes::Cube(), {0, 0, 10}, Red).Owner().SetLocalScale({4, 4, 1});
    Put(Shapes::Cube(), {2, 1, 8}, Green);
    // Made last although it is the farthest, so painting in the order of making would put it over
    // the red block. It is wider than that block and shows beside it at x 30.
    Put(Shapes::Cube(), {0, 0, 14}, Blue).Owner().SetLocalScale({20, 1, 1});
    Frame("places");
    EXPECT_THAT(At(160, 120), IsColor(Red));
    const Vec3 pixel = camera->ToScreen({2, 1, 8});
    EXPECT_GT(pixel.x, 200);
    EXPECT_GT(pixel.y, 140);
    EXPECT_THAT(At(int(pixel.x), int(pixel.y)), IsColor(Green));
    EXPECT_THAT(At(30, 120), IsColor(Blue));
    EXPECT_THAT(At(160, 20), IsColor(Black));
}

TEST_F(Scene3D, FrontsAreClockwiseAlsoOnMirroredThings) {
    // The quad's front looks south, at the camera; mirrored across, it still does.
    Put(Shapes::Quad(), {-2, 0, 5}, Red);
    Put(Shapes::Quad(), {0, 0, 5}, Green).Owner().SetLocalScale({-1, 1, 1});
    // Turned by 180 degrees the quad shows its back, which is left out, so the pixel stays black.
    Put(Shapes::Quad(), {2, 0, 5}, Blue).Owner().SetLocalRotation(FromEuler({0, 180, 0}));
    Frame("fronts");
    EXPECT_THAT(At(int(camera->ToScreen({-2, 0, 5}).x), 120), IsColor(Red));
    EXPECT_THAT(At(160, 120), IsColor(Green));
    EXPECT_THAT(At(int(camera->ToScreen({2, 0, 5}).x), 120), IsColor(Black));
}

TEST_F(Scene3D, LightsShineFromTheirSideAndOnTheirLayers) {
    World::Current().Part<Surroundings>().SetAmbient(Color(0));
    auto& light = SceneObject::Make("Sun").Add<Light>();
    light.Owner().SetRotation(FromEuler({0, 90, 0}));  // towards the east: what looks west is lit
    // Layers are a bit mask: this is layer 3 alone, while the lamp's mask of 1 below means layer
    // 0.
    light.layers = 1u << 3;
    for (float x : {-3.0f, 0.0f, 3.0f}) {
        auto& ball = Put(Shapes::Sphere(), {x, 0, 6}, Color(1), "SimpleLit");
        // The balls at -3 and 0 go on the sun's layer, the one at 3 on the lamp's.
        ball.Owner().SetLayer(x < 3 ? 3 : 0);
        // Mirrored across, the ball has to stay lit on its west side; normals that did not follow
        // the mirroring would light the east side.
        if (x == 0) ball.Owner().SetLocalScale({-1, 1, 1});
    }
    auto& lamp = SceneObject::Make("Lamp").Add<Light>();
    lamp.kind = LightKind::Point;
    lamp.color = Red;
    lamp.range = 4;
    lamp.layers = 1;
    lamp.Owner().SetPosition({3, 0, 3.5f});
    Frame("lights");
    const int left = int(camera->ToScreen({-3, 0, 6}).x), right = int(camera->ToScreen({3, 0, 6}).x);
    EXPECT_GT(At(left - 14, 120).g, 0.2f);
    EXPECT_LT(At(left + 12, 120).g, 0.05f);
    EXPECT_GT(At(160 - 12, 120).g, 0.6f);  // mirrored
    EXPECT_LT(At(160 + 12, 120).g, 0.1f);
    EXPECT_GT(At(right, 120).r, 0.1f);
    // Exactly 0: the ambient light is off, the sun does not reach this layer, and the lamp is
    // purely red.
    EXPECT_EQ(At(right, 120).g, 0);
}

TEST_F(Scene3D, SeeThroughThingsAreDrawnFromBackToFront) {
    auto veil = [&](float z, Color color) {
        auto& renderer = Put(Shapes::Quad(), {0, 0, z}, color);
        Material& material = *renderer.Materials()[0];
        material.Set("_SrcBlend", float(Blend::SourceAlpha));
        material.Set("_DstBlend", float(Blend::OneMinusSourceAlpha));
        material.Set("_ZWrite", 0.0f);
        material.SetOrder(EffectOrder);
    };
    // Made at depths 3, 5 and 4, so neither the order of making nor its reverse gives the right
    // picture.
    veil(3, Color(0, 1, 0, 0.5f));
    veil(5, Color(1, 0, 0, 0.5f));
    veil(4, Color(0, 0, 1, 0.5f));
    Frame("veils");
    // From the back, starting on black: red gives (0.5, 0, 0), blue turns it into (0.25, 0, 0.5)
    // and green into (0.125, 0.5, 0.25).
    EXPECT_THAT(At(160, 120), IsColor(Color(0.125f, 0.5f, 0.25f, 1)));
}

TEST_F(Scene3D, ShadersOfOtherRoomsReadTheirWorld) {
    Shader::Register({.name = "Game/Tide",
                      .paths = {"Water/Tide"},
                      .properties = {{"_Tide", 0.0f}, {"_Tint", Vec4(1)}},
                      .code = "vec4 Surface() { return vec4(_Tint.rgb * _Tide, 1); }",
                      .vertexCode = "void Shape(inout Vertex vertex) { vertex.place.x += _Tide * 2.0; }"});
    auto& renderer = Put(Shapes::Quad(), {0, 0, 4}, Red);
    // The shader is found by one of its paths, not by its name, and its material has only the
    // properties that the shader declares.
    renderer.SetMaterial(Material::Make("Water/Tide"));
    EXPECT_TRUE(renderer.Materials()[0]->Has("_Tide"));
    EXPECT_FALSE(renderer.Materials()[0]->Has("_BaseMap"));
    // The material sets no tide itself, so the world's 0.5 applies. It moves the quad by 0.5 * 2 =
    // 1, leaving the middle of the screen black, and colours it half grey.
    World::Current().Part<Surroundings>().shaderValues.Set("_Tide", 0.5f);
    Frame("tide");
    EXPECT_THAT(At(160, 120), IsColor(Black));
    EXPECT_THAT(At(210, 120), IsColor(Color(0.5f, 0.5f, 0.5f, 1)));
    // A value set on the material outweighs the world's: the quad moves by 2 and turns white.
    renderer.Materials()[0]->Set("_Tide", 1.0f);
    Frame();
    EXPECT_THAT(At(int(camera->ToScreen({2, 0, 4}).x), 120), IsColor(Color(1)));
}

TEST_F(Scene3D, OverridesAndKeywordsReachTheShader) {
    auto& plain = Put(Shapes::Quad(), {-1, 0, 4}, Red);
    auto& other = Put(Shapes::Quad(), {1, 0, 4}, Red);
    other.SetMaterials(plain.Materials());
    // Both quads share one material, so the blue may reach only this renderer. The material's
    // colour was set as _BaseColor, and the override under _Color still replaces it.
    other.overrides.Set("_Color", Blue);
    Frame("overrides");
    EXPECT_THAT(At(120, 120), IsColor(Red));
    EXPECT_THAT(At(200, 120), IsColor(Blue));

    // The right half of the picture is see-through and left out.
    auto picture = Texture::Make(2, 1, {255, 255, 255, 255, 255, 255, 255, 0});
    picture->filter = TextureFilter::Point;
    other.Hide(HiddenBy::ForcedOff);
    plain.Owner().SetPosition({0, 0, 4});
    plain.Materials()[0]->Set("_MainTex", picture);
    plain.Materials()[0]->SetKeyword("_ALPHATEST_ON", true);
    Frame("cut_out");
    EXPECT_THAT(At(150, 120), IsColor(Red));
    EXPECT_THAT(At(170, 120), IsColor(Black));
}

TEST_F(Scene3D, FilmedPicturesKeepTheirOpacity) {
    auto film = RenderTexture::Make(64, 64);
    auto& second = SceneObject::Make("Film").Add<Camera>();
    second.clear = ClearTo::Color;
    second.background = Color(0);
    second.target = film;
    // Bit 31 is a layer that only this camera looks at; the main camera gets no layers below and
    // paints just its white background.
    second.layers = 1u << 31;
    auto& solid = Put(Shapes::Cube(), {0, 0, 4}, Color(1, 0, 0, 0.2f));  // opaque whatever its colour says
    solid.Owner().SetLocalScale({1, 10, 1});
    auto& glass = Put(Shapes::Quad(), {1.3f, 0, 4}, Color(0, 0, 1, 0.5f));
    glass.Materials()[0]->Set("_SrcBlend", float(Blend::SourceAlpha));
    glass.Materials()[0]->Set("_DstBlend", float(Blend::OneMinusSourceAlpha));
    for (Renderer* renderer : {(Renderer*)&solid, (Renderer*)&glass}) renderer->Owner().SetLayer(31);
    camera->layers = 0;
    camera->background = Color(1, 1, 1, 1);
    FrameLoop::Step();

    auto read = Graphics::Read(*film);
    EXPECT_THAT(read->Pixel(32, 32), IsColor(Red));
    EXPECT_THAT(read->Pixel(5, 32), IsColor(Color(0)));

    OverlayList list;
    // The film covers 64 x 64 pixels from the corner of the screen, so each of its pixels lands on
    // the screen pixel with the same coordinates.
    for (Vec2 corner : {Vec2(0, 0), Vec2(0, 1), Vec2(1, 1), Vec2(1, 0)})
        list.vertices.push_back({.position = corner * 64.0f, .uv = corner});
    list.indices = {0, 1, 2, 0, 2, 3};
    list.batches.push_back({.texture = film, .indexCount = 6});
    Graphics::Draw(list);
    screen.Save("filmed");
    EXPECT_THAT(At(32, 32), IsColor(Red));
    EXPECT_THAT(At(5, 32), IsColor(Color(1)));
    // Half blue over white is (0.5, 0.5, 1). If the glass's opacity were applied to its colour
    // once more on the way to the screen, the blue would be 0.5 * 0.5 + 0.5 = 0.75.
    EXPECT_THAT(At(50, 32), IsColor(Color(0.5f, 0.5f, 1, 1)));
}

TEST_F(Scene3D, FogSkyAndRenderScale) {
    auto& around = World::Current().Part<Surroundings>();
    around.fog = FogKind::Linear;
    around.fogColor = Green;
    around.fogStart = 5;
    around.fogEnd = 15;
    Put(Shapes::Cube(), {-2, 0, 4}, Red);
    // The front face lies at 10.5 - 0.5 = 10, halfway through the fog: (10 - 5) / (15 - 5) = 0.5,
    // so red and green mix evenly. The cube at 4 has its front at 3.5, before the fog starts, and
    // stays pure red.
    Put(Shapes::Cube(), {0, 0, 10.5f}, Red).Owner().SetLocalScale({3, 3, 1});
    camera->clear = ClearTo::Sky;
    RenderPipeline::Current().renderScale = 0.5f;
    SceneObject::Make("Sun").Add<Light>().Owner().SetRotation(FromEuler({-200, 20, 0}));
    Frame("fog_and_sky");
    EXPECT_THAT(At(int(camera->ToScreen({-2, 0, 3.5f}).x), 120), IsColor(Red));
    EXPECT_THAT(At(160, 120), IsColor(Color(0.5f, 0.5f, 0, 1)));
    EXPECT_GT(At(5, 235).b, At(5, 235).r + 0.1f);
}

TEST_F(Scene3D, AVeilTakesThePlaceOfTheSkyAlone) {
    // The veil would be green everywhere, but with a plain colour as background the corner has to
    // stay black; only a sky gives way to it.
    World::Current().Part<Surroundings>().veilAt = [](Vec3) { return Veil{.color = {0, 1, 0}}; };
    Frame();
    EXPECT_THAT(At(5, 235), IsColor(Black)) << "as behind a figure that is filmed alone";
    camera->clear = ClearTo::Sky;
    Frame();
    EXPECT_GT(At(5, 235).g, 0.3f);
}

TEST_F(Scene3D, ACameraSeesItsOwnWorldOnly) {
    Scene& other = Scenes::Create("World_Other");
    {
        // What is made inside this scope belongs to the other world. The green cube is nearer than
        // the red one, so it would hide it if the camera saw both worlds.
        World::Scope scope(other.InWorld());
        Put(Shapes::Cube(), {0, 0, 4}, Green);
    }
    auto& near = Put(Shapes::Cube(), {0, 0, 6}, Red);
    Frame();
    EXPECT_THAT(At(160, 120), IsColor(Red));
    EXPECT_TRUE(near.SeenLastFrame());
    // Behind the camera now, so that after further steps the last frame no longer contains it.
    near.Owner().SetPosition({0, 0, -6});
    FrameLoop::Step();
    FrameLoop::Step();
    EXPECT_FALSE(near.SeenLastFrame());
}

TEST_F(Scene3D, ScreenAndWorldAgree) {
    camera->Owner().SetPosition({3, 2, 1});
    camera->Owner().SetRotation(FromEuler({20, 130, 0}));
    for (bool orthographic : {false, true}) {
        camera->orthographic = orthographic;
        // An offset in the camera's own directions, so its depth of 7 has to come back as the
        // pixel's z whatever the position and turn of the camera.
        const Vec3 place = camera->Owner().Position() + camera->Owner().Rotation() * Vec3(1, -2, 7);
        const Vec3 pixel = camera->ToScreen(place);
        EXPECT_NEAR(pixel.z, 7, 1e-4);
        EXPECT_LT(glm::distance(camera->FromScreen(pixel), place), 1e-3);
        const Ray ray = camera->RayThrough(Vec2(pixel));
        // The dot product gives the distance along the ray to the point nearest to place, which
        // works because the direction has length 1. That nearest point has to be place itself.
        EXPECT_LT(glm::distance(ray.At(glm::dot(place - ray.origin, ray.direction)), place), 1e-3);
    }
    // A negative or zero depth is how callers can tell a point behind the camera, since x and y
    // alone do not show it.
    EXPECT_LE(camera->ToScreen(camera->Owner().Position() - camera->Owner().Forward()).z, 0);
}

TEST_F(Scene3D, OnlyAsManyPartsAsMaterials) {
    MeshData data = Shapes::Cube()->Data();
    // Splits the cube's 36 indices into parts of 6 and 30. With a single material only the first
    // part is drawn, so the list has one entry.
    data.parts = {{0, 6}, {6, 30}};
    auto& renderer = Put(Mesh::Make(data), {0, 0, 5}, Red);
    DrawList list;
    list.Build(*camera);
    EXPECT_EQ(list.Size(), 1u);
    renderer.SetMaterials({renderer.Materials()[0], renderer.Materials()[0]});
    list.Build(*camera);
    ASSERT_EQ(list.Size(), 1u) << "neighbours of one material are one call";
    EXPECT_EQ(list[0].part.indexCount, 36u);
    // A copy counts as another material even with equal values, so the two parts can no longer be
    // joined.
    renderer.SetMaterials({renderer.Materials()[0], renderer.Materials()[0]->Copy()});
    list.Build(*camera);
    EXPECT_EQ(list.Size(), 2u);
    // The cube stands at 5 on layer 0, beyond the layer's farthest distance of 3, and drops out of
    // the list.
    camera->layerFarthest[0] = 3;
    list.Build(*camera);
    EXPECT_EQ(list.Size(), 0u);
}

TEST_F(Scene3D, ThingsThatLookAlikeAreDrawnInOneCall) {
    const auto red = Put(Shapes::Cube(), {-3, 0, 8}, Red).Materials()[0];
    Put(Shapes::Cube(), {0, 2, 8}, Green);
    // These replace the materials that Put made with the first cube's, because sharing a material
    // is what joins them. The green cube was made in between and must not split the group, so two
    // calls remain.
    for (float x : {0.0f, 3.0f}) Put(Shapes::Cube(), {x, 0, 8}, Red).SetMaterial(red);
    Frame();
    EXPECT_EQ(Graphics::Drawn.calls, 2);
    for (float x : {-3.0f, 0.0f, 3.0f})
        EXPECT_THAT(At(int(camera->ToScreen({x, 0, 8}).x), 120), IsColor(Red));
}

TEST_F(Scene3D, FiguresThatLookAlikeAreDrawnInOneCallEachInItsOwnPose) {
    constexpr std::uint16_t bones = 150;  // three figures need more than one row of the bones' texture
    MeshData data = Shapes::Cube()->Data();
    data.bindPoses.assign(bones, Mat4(1));
    // Ties each vertex with full weight to the last bone, number 149. A wrong offset into the
    // bones of a later figure would thus move the whole cube.
    data.skin.assign(data.vertices.size(), {{bones - 1}, {1, 0, 0, 0}});
    const auto mesh = Mesh::Make(data);
    // Put without a mesh serves only to make a red material, which the three figures then share.
    const auto red = Put(nullptr, Vec3(0), Red).Materials()[0];
    const Vec3 places[] = {{-3, 1, 8}, {0, -2, 8}, {3, 2, 8}};
    for (const Vec3& place : places) {
        auto& skin = SceneObject::Make("Figure").Add<SkinnedRenderer>();
        skin.Owner().SetPosition({0, 0, 8});
        std::vector<Ref<SceneObject>> joints;
        while (joints.size() < bones) joints.emplace_back(&SceneObject::Make("Bone", &skin.Owner()));
        // Only the last bone moves to the figure's place, while the figures themselves stand at
        // (0, 0, 8). The pixel there has to stay black, as the pose alone decides where a cube
        // appears.
        joints.back()->SetPosition(place);
        skin.mesh = mesh;
        skin.SetMaterial(red);
        skin.SetBones(joints);
    }
    Frame();
    EXPECT_EQ(Graphics::Drawn.calls, 1);
    for (const Vec3& place : places)
        EXPECT_THAT(At(int(camera->ToScreen(place).x), int(camera->ToScreen(place).y)), IsColor(Red));
    EXPECT_THAT(At(160, 120), IsColor(Black));
}

TEST_F(Scene3D, FarThingsHaveFewerTrianglesUnlessDetailIsAskedFor) {
    MeshData ball = Shapes::Sphere()->Data();
    for (Vec3& vertex : ball.vertices) vertex *= 100;  // a model may be made in any unit
    ball.Optimize();
    SceneObject& thing = Put(Mesh::Make(ball), {0, 0, 1.5f}, Red).Owner();
    // Undoes the factor of 100, so the ball has its usual size in the world while its vertices are
    // large. The choice of detail may therefore not rest on raw mesh units.
    thing.SetLocalScale(Vec3(0.01f));
    // Draws one frame at the given distance and returns its count of triangles. The bias is
    // global, so it goes back to 1 straight after the frame and cannot leak into other tests.
    auto triangles = [&](float away, float bias) {
        thing.SetPosition({0, 0, away});
        Graphics::DetailBias = bias;
        Frame();
        Graphics::DetailBias = 1;
        EXPECT_THAT(At(160, 120), IsColor(Red));
        return std::size_t(Graphics::Drawn.triangles);
    };
    const std::size_t all = ball.indices.size() / 3;
    EXPECT_EQ(triangles(1.5f, 1), all);
    EXPECT_EQ(triangles(60, 1), all) << "the light in its vertices would be missed";
    EXPECT_LT(triangles(100, 1), all / 2);
    // At the same distance of 100 the higher bias brings the full detail back.
    EXPECT_EQ(triangles(100, 100), all);
}

TEST(Meshes, ALevelSheetKeepsTheVerticesThatCarryItsColours) {
    constexpr std::uint32_t Side = 16;
    MeshData plain;
    for (std::uint32_t i = 0; i < Side * Side; ++i) {
        plain.vertices.emplace_back(i % Side, 2, i / Side);
        // Skips the first column and row, so each remaining vertex closes one square with its
        // neighbours: 17 gives the triangles 17, 1, 16 and 16, 1, 0. That makes 15 * 15 * 2 = 450
        // triangles.
        if (i % Side > 0 && i >= Side)
            plain.indices.insert(plain.indices.end(), {i, i - Side, i - 1, i - 1, i - Side, i - Side - 1});
    }
    MeshData water = plain;
    // The sheet is flat, so its shape alone would allow vertices to go. The alpha jumps from 0 to
    // 1 between x 3 and 4, and coarser levels would lose that border, so none may be made.
    for (const Vec3& at : water.vertices) water.tints.emplace_back(1, 1, 1, at.x > 3 ? 1 : 0);
    plain.Optimize();
    water.Optimize();
    EXPECT_FALSE(plain.levels.empty());
    EXPECT_TRUE(water.levels.empty());
}

TEST(Meshes, RefuseWhatDoesNotFitTogether) {
    MeshData data;
    data.vertices = {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}};
    data.indices = {0, 1, 2};
    data.ComputeNormals();
    auto mesh = Mesh::Make(data);
    // The corners run clockwise when seen from the south, so the normal points there: (0, 1, 0) x
    // (1, 0, 0) = (0, 0, -1).
    EXPECT_EQ(mesh->Data().normals[0], Vec3(0, 0, -1));
    EXPECT_EQ(mesh->Box().Max(), Vec3(1, 1, 0));
    // With three vertices the highest valid index is 2. Set refuses the new data as a whole and
    // keeps the old.
    data.indices[2] = 3;
    EXPECT_THROW(mesh->Set(data), DataError);
    EXPECT_EQ(mesh->Data().indices[2], 2u);
    // Rewrite lets the function change the mesh's own data, so there is no old state to return to;
    // after a failure the mesh is left empty.
    EXPECT_THROW(mesh->Rewrite([](MeshData& own) { own.indices[0] = 9; }), DataError);
    EXPECT_TRUE(mesh->Data().indices.empty());
}

}  // namespace
}  // namespace ZoMobile
