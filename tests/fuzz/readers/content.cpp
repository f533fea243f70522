/*
 * Sample files and the game's own loading code are paired here, one pair for each kind of content.
 * The rig writes a spoiled file where the game looks for content, then calls the pair's function
 * with the file, its path without the ending, its bare name, an object and a canvas. Most
 * functions load by that path or ask the game for things that depend on the file, then play some
 * frames so that what was loaded is also used. Results are dropped: what counts is that nothing
 * crashes or hangs, and the rig takes a standard exception as a refusal. The table at the end
 * lists the pairs and makes readers of them.
 */
#include "actors/network_target.h"
#include "base/files.h"
#include "catalogs/character_models.h"
#include "catalogs/disguises.h"
#include "catalogs/items/consumable_catalog.h"
#include "catalogs/items/equipment_names.h"
#include "catalogs/items/item_prices.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "catalogs/items/item_upgrades.h"
#include "catalogs/items/item_visuals.h"
#include "catalogs/items/merchant_catalog.h"
#include "catalogs/items/weapon_types.h"
#include "catalogs/npc_tables.h"
#include "catalogs/skill_catalog.h"
#include "character/character_prefabs.h"
#include "character/legacy/grips/grip_profile.h"
#include "character/legacy/grips/socket_frames.h"
#include "character/legacy/looks/site_look.h"
#include "character/legacy/poses/bow_idle_pose.h"
#include "character/legacy/poses/source_motion.h"
#include "character/legacy/weapons/plug_set.h"
#include "character/legacy/weapons/plug_tables.h"
#include "character/rig/character_rig.h"
#include "character/rig/motion_source.h"
#include "character/worn/clan/armband_appearance.h"
#include "character/worn/clan/cape_appearance.h"
#include "character/worn/figure_look.h"
#include "character/worn/weapon_mount.h"
#include "character/worn/wings/wing_file.h"
#include "content/apk_version.h"
#include "content/content_resources.h"
#include "content/patch_config.h"
#include "content/patch_manifest.h"
#include "effects/bundles/fx_player.h"
#include "effects/bundles/map_fx.h"
#include "effects/fx_drawing.h"
#include "effects/skills/fx_spawn.h"
#include "effects/skills/fx_tables.h"
#include "effects/skills/native_animations.h"
#include "effects/skills/pose_corrections.h"
#include "effects/weapons/element_fx.h"
#include "effects/weapons/item_fx_source.h"
#include "effects/weapons/weapon_fx.h"
#include "effects/weapons/windforce_fx.h"
#include "effects/weapons/windforce_hit.h"
#include "engine/canvas/elements.h"
#include "engine/draw/animator/animator.h"
#include "engine/draw/animator/avatar.h"
#include "engine/draw/animator/controller.h"
#include "engine/draw/models/clip_player.h"
#include "engine/draw/models/model_asset.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/draw/texture_array.h"
#include "engine/physics/collision_mesh.h"
#include "engine/physics/navigation.h"
#include "engine/scene/scene.h"
#include "engine/scene/templates.h"
#include "engine/sound/sound_data.h"
#include "hud/target/target_look.h"
#include "login/characters/character_cosmetics.h"
#include "login/characters/select_world.h"
#include "login/characters/starting_stats.h"
#include "login/page/login_axe.h"
#include "login/page/progressive_mesh.h"
#include "music/zone_bgm.h"
#include "tests/folders.h"
#include "tests/fuzz/readers/content_rig.h"
#include "ui/layout/layout_view.h"
#include "ui/layout/uif_atlas.h"
#include "ui/widgets/item_icons.h"
#include "windows/items/storage/vip_layout.h"
#include "windows/merchants/premium/store_art.h"
#include "windows/merchants/stalls/stall_counters.h"
#include "windows/party/clan/cape_table.h"
#include "windows/quests/quest_catalog.h"
#include "windows/quests/quest_texts.h"
#include "world/atmosphere/zone_profile.h"
#include "world/entities/town/ranker_pedestal.h"
#include "world/objects/loot_box.h"
#include "world/terrain/terrain_state.h"
#include "world/terrain/trees/tree_file.h"

// Every format of the content: which files have it, and how the game uses one.

namespace ZoMobile::Fuzz {

namespace {

using In = const Spoiled&;

void Show(In in, const Ref<Mesh>& mesh) {
    // No mesh means that the file was refused, which is a fair end. A mesh that was accepted must
    // also survive being drawn, hence the frame.
    if (!mesh) return;
    in.object.Add<MeshRenderer>().mesh = mesh;
    in.Play(1);
}

/// A figure of the first race, with armour and a weapon.
void Dress(In in, std::uint8_t race = 1) {
    std::string error;
    // Both calls put their reasons in "error", which nobody reads. Without a rig the frames are
    // played all the same, so the scene is also stepped with a half-made figure.
    ZoCleanCharacterRig* rig = ZoCleanCharacterPrefabs::TryInstantiate(&in.object, race, 101, error);
    std::array<std::uint32_t, 8> worn{};
    // Two of the eight places are filled, the first and the seventh; the others stay zero.
    worn[0] = 216001011, worn[6] = 149111071;
    ZoCleanWeaponMount::TryApply(&in.object, worn, error);
    if (rig) rig->SetMovement(3, false);
    in.Play(2);
}

File TextFile(const char* path, std::string_view text) { return {path, Bytes(text.begin(), text.end())}; }

// ---- What the patch server and the website say

std::vector<File> Lists() {
    // The manifest goes through the game's own writer, so this seed follows the format when its
    // fields change. The hashes are made up, 64 letters each, as no bundle is fetched here.
    const ZoPatchVersion manifest{
        "Android",
        "vantor-1",
        3,
        1,
        "https://example.org/",
        {{"catalog/content.json", 9, std::string(64, 'a')}, {"Android/ui.bundle", 7, std::string(64, 'b')}}};
    // Written by hand to suit List: "scene_a_1.bundle" is there for the search for scene "a", and
    // the key "UI/a1" for the load. The null among the resources is on purpose, as an entry that
    // is no object.
    const std::string catalog =
        R"({"format":1,"vantorVersion":"vantor-1","platform":"Android","bundles":["scene_a_1.bundle","b"],)"
        R"("resources":[{"key":"UI/a1","asset":"a2","bundle":"b"},null]})";
    return {TextFile("manifest.list", ToJsonText(ToJson(manifest))), TextFile("catalog.list", catalog)};
}

void List(In in) {
    if (in.name == "manifest") return ReadJson<ZoPatchVersion>(in.Text()).Validate(1);
    // The manifest is judged by its bytes alone, but the catalog has to lie at its patched place
    // before Mount looks for it. One Step is taken, then the two lookups use the names from the
    // made-up catalog.
    Files::Replace(ZoPatchLocalState::LocalPathFor("catalog/content.json"), in.file.bytes);
    ZoContentResources::Mount().Step();
    ZoContentResources::FindSceneBundle("a");
    ZoContentResources::LoadAll<DataAsset>("UI/a1");
}

std::vector<File> WebAnswers() {
    return {
        TextFile("apk.answer", R"({"versionCode":9,"minVersionCode":2,"url":"https://example.org:81/a?b"})"),
        TextFile("page.answer", R"(<p data-sub-equipment="{&quot;42&quot;: 81017,&#34;47&#34;:8}">)")};
}

void WebAnswer(In in) {
    // The answer goes through JSON first, so a broken one ends there by throwing, and SafeUrl sees
    // just the addresses that could be read.
    if (in.name == "apk") return void(ZoApkVersion::SafeUrl(ReadJson<ZoApkInfo>(in.Text()).url));
    CharacterSlot slot;
    DressFromPage(std::string(in.Text()), slot);
}

std::vector<File> Bundles() {
    // This seed is a real bundle from the folder beside the assets. It must have been built before
    // the seeds are asked for.
    return {
        {"tables.bundle", *Files::Read(Tests::Assets().parent_path() / "delivered/Android/tables.bundle")}};
}

void Bundle(In in) {
    // A bundle is a store of its own and no asset in one, so it is mounted by its place on the
    // disk, where the rig has written it. Its contents are then loaded under the name "spoiled",
    // so that nothing from the other mounts is taken for them.
    const auto file = Files::PersistentFolder() / in.file.path;
    AssetStore::Mount(file, "spoiled");
    AssetStore::LoadAll<DataAsset>("spoiled");
    AssetStore::Unmount(file);
}

// ---- The engine's

void Picture(In in) {
    // Both kinds of picture are asked for by the same path, whichever the file is. The path ends
    // at the first dot, so "x.slices.png" is asked for as "x".
    ZoUifAtlas::Load(in.path);
    AssetStore::Load<TextureArray>(in.path);
}

void Letters(In in) {
    // The text mixes plain letters, digits and signs with Turkish letters, so the lookup of glyphs
    // goes beyond ASCII. The frame is needed to lay the text out and draw it.
    AddLabel(in.canvas, "Text", Place::Fill(), "Işığı gör, 12!",
             {.size = 30, .font = AssetStore::Load<Font>(in.path)});
    in.Play(1);
}

void Music(In in) {
    // One block of 8192 samples is read, not the whole sound, which bounds the time a file can
    // take. Rewinding afterwards tries going back from the middle or from the end.
    std::vector<std::int16_t> samples(8192);
    SoundReader reader(SoundReader::Measured(in.file.bytes));
    reader.Read(samples);
    reader.Rewind();
}

void Model(In in) {
    AssetStore::Load<CollisionMesh>(in.path);
    const auto model = AssetStore::Load<ModelAsset>(in.path);
    if (!model) return;
    // A copy is played, so the loaded model itself stays as it was read.
    SceneObject& figure = model->figure->Copy(&in.object);
    // The size of the file picks the clip, so different inputs try different clips and the same
    // input repeats its own: 1003 bytes and 4 clips give clip 3. Without clips the modulo would
    // divide by zero.
    if (!model->clips.empty())
        figure.GetOrAdd<ClipPlayer>().Play(model->clips[in.file.bytes.size() % model->clips.size()]);
    in.Play(2);
}

void Objects(In in) {
    // Scenes are loaded by their bare name and templates by their path. Both end up in the same
    // world and are stepped the same way.
    if (in.path.starts_with("scenes/"))
        Scenes::Load(in.name, LoadMode::Additive);
    else
        AssetStore::Load<ObjectTemplate>(in.path)->Copy(&in.object);
    in.Play(2);
}

// ---- Windows

void Layout(In in) {
    // Pictures may be missing, so the spoiled layout is not refused for naming one that isn't
    // there. The view has to outlive the frame, which draws what it has put on the canvas.
    const LayoutView view(in.path, in.canvas, {.mayLackPictures = true});
    in.Play(1);
}

void OtherLayout(In in) {
    // The text of a warehouse layout is built directly from the input. The store's art is drawn
    // for either kind of file, and finds its own by itself.
    if (in.name.ends_with("warehouse_layout"))
        VipLayout::Build(in.Text(), AddElement(in.canvas, "Panel", {}).Owner(), [] {});
    StoreArt art;
    art.DrawSiteImages(in.canvas, "images");
    StoreArt::ItemName(1);
    in.Play(1);
}

void Icons(In in) {
    // The ids come partly from the file, so an entry that was spoiled is likely to be asked for by
    // the very number it now has.
    for (int id : in.Ids()) ZoItemIcons::Get(id);
}

// ---- Tables

void Items(In in) {
    using Table = ZoItemTooltipCatalog;
    // Every table is asked for every id, whichever table was spoiled: the others are sound and
    // answer as usual. The commas just put several lookups, whose answers are dropped, into one
    // statement.
    for (int id : in.Ids()) {
        Table::DisplayName(id), Table::Diag(id), Table::TryGetAttackTiming(id), Table::TryGetHeaderPlus(id);
        ZoItemPriceCatalog::TryBuyPrice(id), ZoItemPriceCatalog::TrySellPrice(id, true);
        ZoItemUpgradeCatalog::PlusOf(id), ZoWeaponTypeCatalog::TypeOf(id), EquipmentNameCatalog::NameOf(id);
        if (const auto visual = ZoItemVisualDatabase::TryGet(id)) visual->ResourceStem();
    }
}

void SmallTables(In in) {
    // These lookups have fixed keys, since their tables are not asked by the ids below.
    ZoMerchantCatalog::ForGroup(1), DisguisesOf(1), CapeTable(), ZoNewChrValue::TryGet(1, 101);
    CharacterModelCatalog::Current().ForRace(1, 1);
    for (int id : in.Ids()) {
        // The track found for an id is passed straight on, so a spoiled track number reaches the
        // lookup of its file.
        ZoneBgmTable::Current().File(ZoneBgmTable::Current().Track(id, 1, true));
        ZoNpcLooksCatalog::ModelStemFor(id), ZoNpcNameTable::Find(id), ZoNpcNameTable::Find(id, true);
        NpcFxPlugsOf(id), NpcModelStem(id), ZoMonsterSsCatalog::ResolvePictureId(id, id);
    }
}

void Skills(In in) {
    const std::uint8_t points[9] = {5, 0, 0, 0, 0, 60, 60, 60, 20};
    for (const auto& skill : ZoSkillCatalog::For(101, 70, points)) {
        ZoSkillCatalog::IconPaths(skill);
        // The animation numbers come out of one table and go into another, so a number spoiled in
        // the first is tried as a key in the second.
        ZoNative2383AnimationCatalog::TryGetShotRelease(1, skill.CastAnimation, skill.ReleaseAnimation);
    }
    for (int id : in.Ids()) ZoConsumableCatalog::TryGetSkill(id), ZoSkillCatalog::TryGetConsumable(id, true);
}

void Quests(In) {
    using Table = ZoQuestHelperCatalog;
    // The file isn't named here, as the catalog finds it by itself. Quests 0 to 4 are asked for
    // whether they exist or not, and Goals and Progress get null as their first argument.
    for (std::uint16_t quest = 0; quest < 5; ++quest) {
        Table::TitleOf(quest), Table::SummaryOf(quest), Table::NpcImageOf(quest), Table::Rewards(quest);
        Table::Goals(nullptr, quest), Table::Progress(nullptr, quest), QuestTexts::Menu(quest);
    }
}

// ---- The world

void Motions(In in) {
    std::string error;
    for (std::uint8_t race : {1, 2, 3, 4, 11, 12, 13}) {
        // The start of the file's name tells the race. The first race that fits is the last one
        // tried, as both ways out of the loop below are returns.
        if (!in.name.starts_with(ZoCleanMotionSource::KeyForRace(race))) continue;
        const auto source = ZoCleanMotionSource::TryLoad(race, 101, error);
        if (!source) return;
        std::vector<Mat4> joints(source->JointCount());
        // The three frames are the start, a point between two frames, and one far past the end.
        // "joints" has the size that the motion itself gives, so Sample has room for each of its
        // joints.
        for (float frame : {0.0f, 10.5f, 1e6f}) source->Sample(frame, joints);
        return Dress(in, race);
    }
}

void Things(In in) {
    // The loot box and the counters are both made for either file, so the spoiled one is used and
    // the other is sound.
    in.object.Add<ZoLootBundleWorldObject>().Init(1, {});
    ZoMerchantCounters::Create(ZoMerchantCounters::Sell, in.object);
    in.Play(1);
}

/// A triangle in two steps of detail, and the plug that holds it.
std::vector<File> OldMeshes() {
    ByteWriter mesh;
    for (int count : {0, 1, 1, 3, 3, 3, 3}) mesh.Put(count);
    // After seven numbers of 4 bytes come 96 zeros, three 16-bit indices and 64 more zeros, 194
    // bytes in all. The indices 0, 1 and 2 make the one triangle.
    mesh.Append(Bytes(3 * 32))
        .Put<std::uint16_t>(0)
        .Put<std::uint16_t>(1)
        .Put<std::uint16_t>(2)
        .Append(Bytes(64));
    return {{"UI/ZO/intro1098_axe_mesh.bytes", mesh.Release()}};
}

std::vector<File> AxePlugs() {
    ByteWriter plug;
    // The 7 goes with the "joint_7" that AxePlug makes. The 22 floats after it run through 0 to 4
    // again and again, so that neighbours differ and a shifted read shows.
    plug.Put(1).Put('a').Put(0).Put(7);
    for (int i = 0; i < 22; ++i) plug.Put(float(i % 5));
    return {{"UI/ZO/intro1098_axe_plug.bytes", plug.Release()}};
}

void AxePlug(In in) {
    const File mesh = OldMeshes().front();
    // The plug is of no use without a mesh, so a sound one is put beside it. The joint must also
    // be there before the axe is attached, as it is looked for under the object.
    Files::Replace(Files::PersistentFolder() / mesh.path, mesh.bytes);
    SceneObject::Make("joint_7", &in.object);
    AttachLoginAxe(in.object);
    in.Play(1);
}

void Seat(In in) {
    auto& place = in.object.Add<ZoChrSelectWorld>();
    // Each seat is made and looked at in turn. front() needs a camera, and the rig has made one
    // before this is called.
    for (int seat = 0; seat < ZoChrSelectWorld::SeatCount; ++seat)
        place.GetSeat(seat), place.ApplyCamera(*Camera::All().front(), seat);
    in.Play(1);
}

std::vector<File> Corrections() {
    return {TextFile("UI/ZO/attack_root_pose.txt", "# clip\nAttack\t0\t0.7\t0\t0.7\n"),
            TextFile("UI/ZO/ak_mobframe.json", R"({"0": 2, "103": 1})")};
}

void Correction(In in) {
    // The clip is named "Attack" like the row in the made-up table, so that the correction has a
    // row to find. Its one key turns the hips by nothing.
    const ClipTrack hips{"Hips", ClipTrack::Kind::Rotation, false, {0}, {Vec4(0, 0, 0, 1)}};
    SkillPoseCorrections::FreezeSourceRootHeading(MakeAsset<AnimationClip>("Attack", std::vector{hips}));
    // The second file is about monsters, so the target is marked as one before its frame is asked
    // for.
    auto& monster = in.object.Add<NetworkTarget>();
    monster.IsMonster = true;
    TargetLook::Frame(&monster);
}

void SkillEffects(In in) {
    std::vector<int> ids = in.Ids();
    // The fixed ids stand first in the list, so of the eight at most four come from the file. The
    // minimum keeps a shorter list from being filled up with zeros.
    ids.resize(std::min<std::size_t>(ids.size(), 8));
    for (int id : ids)
        SpawnEffect(id, {.destination = Vec3(3, 0, 0), .owner = &in.object}), SkillFxTables::SpeedOf(id);
    for (int id = 1201; id < 1210; ++id) SpawnEffect(id, {.anchor = &in.object});
    in.Play();
}

void EffectBundle(In in) {
    // Cosmetic effects are told apart by a prefix: "ZoCosmetics/fx/glow.json" is asked for as
    // "cos:glow", and a file from the other folder by its bare name.
    ZoQ5FxPlayer::Create(in.object, "Fx", {in.path.starts_with("ZoCosmetics") ? "cos:" + in.name : in.name},
                         true)
        .TickCosmetic(in.object);
    in.Play();
}

void WeaponEffects(In in) {
    // A file whose name starts with "1_" is itself named after a weapon, so that weapon is used;
    // for the others a fixed one will do. Each call of "plug" makes a new object, so that effects
    // don't share one.
    const std::string stem = in.name.starts_with("1_") ? in.name : "1_2201_00_0";
    auto plug = [&]() -> SceneObject& { return SceneObject::Make("Plug", &in.object); };
    if (in.path.find("Windforce") != std::string::npos) {
        ZoFarholtWindforceFx::TryAttach(plug(), 170801000);
        ZoFarholtWindforceHitFx::Spawn({}, {1, 0, 0, 0});
    } else if (in.path.find("FarholtAll") != std::string::npos) {
        ZoFarholtItemFxSource::ReverseMode(149111071);
        for (int effect : {12010, 12120})
            ZoFarholtWeaponFx::TryAttach(plug(), stem, 149111007 * (effect == 12010), effect);
    } else {
        for (const char* element : {"fire", "lightning"})
            ZoOfficialWeaponFx::TryAttach(plug(), stem, element);
    }
    in.Play();
}

void Adornments(In in) {
    // The figure comes first, as the rest is hung on it. All pieces are put on for any of the
    // files, so a spoiled one also meets its sound neighbours.
    Dress(in);
    ZoCapeAppearance::Apply(in.object, 101, 9, 9, 9, 1);
    ZoClanArmbandAppearance::Apply(in.object, 1, 1, 1);
    DressFigure(in.object,
                {.race = 1, .classId = 101, .wing = 810179000, .fairy = 810180000, .tattoo = 810181000}, "");
    in.Play();
}

void Ways(In in) {
    const NavigationMesh ways(NavigationMesh::Read(in.file.bytes));
    // Three starts are tried, each moved to the nearest point of the mesh within 60. The goal lies
    // 9 and 7 further on and is not moved, so it may be off the mesh. A start without a near point
    // is left out.
    for (float at : {10.0f, 30.0f, 50.0f})
        if (const auto from = ways.NearestPoint({at, 0, at}, 60)) ways.FindWay(*from, *from + Vec3(9, 0, 7));
}

void Trees(In in) {
    // The file itself says how many cells it has, and a refused one counts as 0, so nothing is
    // read from it. Cell 0 gets entry 0, and so on.
    std::vector<std::optional<TreeFile::SubCell>> cells(TreeFile::Open(in.file.bytes).value_or(0));
    for (int entry = 0; auto& cell : cells) cell = TreeFile::Read(in.file.bytes, entry++);
}

void Ground(In in) {
    const Scene& scene = Scenes::Load("World_MonsterStone_Zone81", LoadMode::Additive);
    World::Scope scope(scene.InWorld());
    // The roots are copied first, because making the ground may add objects to the scene while the
    // loop runs. The scope above has to last until the end, as the ground is applied and drawn in
    // that scene's world.
    for (SceneObject* root : std::vector(scene.Roots().begin(), scene.Roots().end()))
        if (const auto ground = ZoTerrainHdState::Create(*root)) {
            ground->Apply(2, 2, true, false);
            ground->Draw(*Camera::All().front(), {30, 0, 30}, nullptr);
            in.Play(1);
        }
}

void OlderRig(In in) {
    // The older tables are all asked by fixed names, so the one that was spoiled is reached
    // whichever it is. The frames are again the start, one in between and one far past the end.
    if (const auto motion = SourceMotion::Load("upc_dorvak_at")) {
        SourceMotion::Pose pose;
        for (float frame : {0.0f, 10.5f, 1e6f}) motion->SampleFrame(frame, pose);
    }
    ZoTesselPlugSet::TryGetJointName("upc_dorvak_at", 12), ZoBowNativeIdlePose::Load(1),
        ZoWeaponGripProfile::Active();
    ZoClientSocketFrames::TryGet(&in.object, 1, 101, "RightHand");
    ZoSiteCharacterLook::TryLoad(ZoSiteCharacterLook::DefaultLookResource);
    constexpr std::string_view Stem = "1_2201_00_0";
    WeaponPlugTables::TryGetClientPlug(Stem), WeaponPlugTables::TryGetPlacement(Stem),
        WeaponPlugTables::TryGetStandardPanelBasis(Stem);
    ZoPanelWeaponPlugData::TryGet(Stem);
    // Both kinds are tried with the same path, though a file is at most one of them.
    AssetStore::Load<Avatar>(in.path);
    in.object.Add<Animator>().SetController(AssetStore::Load<AnimatorController>(in.path));
    in.Play(2);
}

void Throne(In in) {
    for (std::uint8_t nation : {1, 2}) ZoRankerPedestal::TryBuild(in.object, nation, 1);
    in.Play(1);
}

void MapEffects(In in) {
    ZoMapFx::Ensure(in.name);
    in.Play(2);
}

}  // namespace

std::vector<Reader> ContentReaders() {
    // A row holds a name, patterns, a function, how many inputs the tests make, and made-up seeds;
    // what is left out keeps its default. The patterns serve twice: they choose the seeds, and an
    // input whose path fits none of them is ignored. Slices have a pattern of their own, although
    // "*.png" fits them too, so that they get their own share of seeds.
    const Format formats[] = {
        {"lists", {"manifest.list", "catalog.list"}, List, 20, Lists},
        {"web_answers", {"apk.answer", "page.answer"}, WebAnswer, 20, WebAnswers},
        {"bundles", {"tables.bundle"}, Bundle, 20, Bundles},

        {"pictures", {"*.png", "*.slices.png", "UI/Loading/*/h*.jpg"}, Picture, 30},
        {"fonts", {"*/Cinzel-SemiBold.ttf", "*/Inter-SemiBold.otf"}, Letters},
        {"sounds", {"*/clash.ogg"}, Music},
        {"models",
         {"Zones/Props/*.glb", "Zones/anvil.glb", "FarholtMobs/103.glb", "CharacterCleanWeapons/1_1*.glb"},
         Model},
        {"materials", {"*.material.json"}, [](In in) { AssetStore::Load<Material>(in.path); }},
        {"objects", {"*.object.json", "FarholtMobs/*.object.json", "scenes/*Zone81.scene.json"}, Objects},

        {"layouts", {"UI/*/re_*.bytes", "UI/*/co_*.bytes", "UI/*/Quorlen/*.bytes"}, Layout, 20},
        {"other_layouts", {"UI/ZO/*pus_*.json", "UI/ZO/*warehouse_layout.*"}, OtherLayout, 5},
        {"icons", {"UI/ItemIcons/*.txt"}, Icons, 4},

        {"items",
         {"ZoItemTooltipData.bytes", "ZoItemPlus.bytes", "ZoItemVisualMap.csv", "ZoWeaponTypes.csv",
          "EquipmentNames.json", "UI/ZO/item_price.bytes"},
         Items,
         20},
        {"small_tables",
         {"UI/ZO/merchant_catalog.bytes", "UI/ZO/disguise_ring.bytes", "UI/ZO/cape_shop.bytes",
          "UI/ZO/zone_bgm.txt", "ZoChrSelect/NewChrValue.csv", "CharacterModelCatalog.json", "ZoNpc*.txt",
          "ZoMob*.txt"},
         SmallTables,
         30},
        {"skills", {"UI/ZO/skill_*.txt", "UI/ZO/consumable_*.txt", "UI/ZO/animation_*.txt"}, Skills},
        {"quests", {"UI/ZO/quest_*.txt"}, Quests},

        {"motions", {"CharacterCleanMotion/upc_dorvak_at*"}, Motions, 4},
        {"weapon_plugs", {"CharacterCleanWeaponCatalog.json"}, [](In in) { Dress(in); }, 1},
        {"things", {"UI/ZO/itembox_mesh.bytes", "*/merchant_counter.json"}, Things},
        {"old_meshes",
         {"UI/ZO/intro1098_axe_mesh.bytes"},
         [](In in) { Show(in, ZoQ5PMesh::LoadResource(in.path)); },
         30,
         OldMeshes},
        {"axe_plugs", {"UI/ZO/intro1098_axe_plug.bytes"}, AxePlug, 20, AxePlugs},
        {"seats", {"ZoChrSelect/fh_camera_rails.json"}, Seat, 5},
        {"corrections",
         {"UI/ZO/attack_root_pose.txt", "UI/ZO/ak_mobframe.json"},
         Correction,
         20,
         Corrections},

        {"adornments",
         {"ZoCape*.txt", "ZoClanArmbands/*.txt", "ZoClanArmbands/band_1.json", "ZoCosmetics/catalog.json",
          "ZoWings/*.txt", "ZoWingMotion/fh_ember*", "ZoWings/*_fairy.bytes"},
         Adornments,
         2},
        {"wings", {"ZoWings/*.bytes"}, [](In in) { WingFile::Parse(in.name, in.file.bytes); }},
        {"older_rig",
         {"ZoSourceLocomotion/upc_dorvak_at*", "ZoBowNativeIdle/native_1.bytes", "WeaponGripProfiles/*",
          "ZoSiteCharacters/*.json", "Zo*Weapon[PB]*.txt", "ZoAvatars/*.json"},
         OlderRig},

        {"ways", {"*Zone8?/ways.ways"}, Ways, 30},
        {"trees", {"ZoTrees/*_trees_[03]_3.bytes"}, Trees},
        {"ground",
         {"ZoTerrainHD/monsterstone_*.txt", "ZoTerrainHD/monsterstone_*.bytes", "ZoTerrainHD/foliage.txt"},
         Ground,
         2},
        {"thrones", {"HavelmereStatues/*_a1.json"}, Throne, 4},
        {"atmospheres", {"*.atmosphere.json"}, [](In in) { AssetStore::Load<ZoneVisualProfile>(in.path); }},

        {"skill_effects", {"ZoEffects/*.txt"}, SkillEffects, 2},
        {"effect_meshes",
         {"ZoEffects/Meshes/*", "ZoPathosFX/mesh/*"},
         [](In in) { Show(in, ReadEffectMesh(in.file.bytes, false)); }},
        {"effect_bundles", {"ZoPathosFX/fxb/*", "ZoCosmetics/fx/*.json"}, EffectBundle},
        {"weapon_effects",
         {"ZoItemFX/*.json", "ZoItemFX/FarholtAll/*.json", "ZoItemFX/*.bytes"},
         WeaponEffects},
        {"map_effects", {"ZoMapFx/*"}, MapEffects},
    };
    std::vector<Reader> readers;
    // The table ends with this function, so ReaderOf must keep a copy of the row and no reference
    // to it.
    for (const Format& format : formats) readers.push_back(ReaderOf(format));
    return readers;
}

}  // namespace ZoMobile::Fuzz
