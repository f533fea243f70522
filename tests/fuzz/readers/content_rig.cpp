/*
 * A format becomes a reader here: seeds are taken from the real assets, and a rig tries spoiled
 * files in a small world. For each input the rig clears the world, writes the file into a
 * temporary folder that is mounted beside the assets, makes a camera, an object and a canvas, and
 * calls the format's function. The rig's clock is shared with Spoiled::Play through a global
 * pointer, so one rig is to be used at a time.
 */
#include "tests/fuzz/readers/content_rig.h"

#include <fnmatch.h>
#include <physfs.h>

#include <fstream>

#include "app/start_up.h"
#include "base/clock.h"
#include "base/files.h"
#include "base/settings.h"
#include "base/text.h"
#include "character/legacy/legacy_rig.h"
#include "engine/assets/asset_store.h"
#include "engine/canvas/canvas.h"
#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "engine/draw/gpu/draw_list.h"
#include "engine/draw/models/clip_player.h"
#include "engine/physics/physics.h"
#include "engine/scene/frame_loop.h"
#include "engine/sound/sound.h"
#include "quality/performance_manager.h"
#include "tests/folders.h"
#include "ui/register.h"
#include "world/entities/register.h"
#include "world/register.h"

namespace ZoMobile::Fuzz {

namespace {

constexpr std::size_t SeedsOfAPattern = 12, MostIds = 12;

// Without flags "*" also matches slashes, so "*.png" reaches into all folders.
bool Fits(const char* pattern, const std::string& path) { return fnmatch(pattern, path.c_str(), 0) == 0; }

/// By size, then by path.
void List(const std::string& folder, std::set<std::pair<std::int64_t, std::string>>& files) {
    const std::unique_ptr<char*, void (*)(void*)> names(PHYSFS_enumerateFiles(folder.c_str()),
                                                        PHYSFS_freeList);
    // A null ends the list. Folders are passed on with a slash at their end, so a name can simply
    // be appended.
    for (char** name = names.get(); *name; ++name) {
        PHYSFS_Stat stat;
        const std::string path = folder + *name;
        PHYSFS_stat(path.c_str(), &stat);
        stat.filetype == PHYSFS_FILETYPE_DIRECTORY ? List(path + "/", files)
                                                   : void(files.emplace(stat.filesize, path));
    }
}

std::vector<Bytes> SeedsOf(const Format& format) {
    static std::set<std::pair<std::int64_t, std::string>> files;
    AssetStore::Mount(Tests::Assets());
    if (files.empty()) List("", files);
    std::vector<Bytes> seeds;
    for (const char* pattern : format.patterns)
        for (std::size_t taken = 0; const auto& [size, path] : files)
            if (Fits(pattern, path) && taken++ < SeedsOfAPattern)
                seeds.push_back(InputOf({path, *AssetStore::ReadFile(path)}));
    if (format.madeUp)
        for (const File& file : format.madeUp()) seeds.push_back(InputOf(file));
    // A rig mounts the assets in its constructor alone, so take the seeds before one is started.
    AssetStore::Reset();
    return seeds;
}

Clock::Manual* clock = nullptr;

class ContentRig {
public:
    explicit ContentRig(Format format) : format_(std::move(format)) {
        clock = &clock_;
        Files::SetPersistentFolder(folder_.Path());
        Settings::Reset();
        for (auto registration : {Drawing::Register, Sound::Register, RegisterPhysics, RegisterUi,
                                  RegisterWorld, RegisterEntities, RegisterLegacyRig})
            registration();
        AssetStore::Mount(Tests::Assets());
        AssetStore::Mount(folder_.Path());
    }
    ~ContentRig() {
        Forget();
        AssetStore::Reset();
    }

    void Take(ByteSpan input) {
        const File file = FileOf(input);
        // The path is no part of what is tried: it is where the file gets written.
        const std::filesystem::path path = file.path;
        // Two dots anywhere are refused, also in "a..png". Refused inputs return before anything
        // is cleared or written.
        if (path.is_absolute() || file.path.find("..") != std::string::npos ||
            std::ranges::none_of(format_.patterns,
                                 [&](const char* pattern) { return Fits(pattern, file.path); }))
            return;
        Forget();
        create_directories((folder_.Path() / path).parent_path());
        // The stream is a temporary, so the file is closed and complete before anything reads it.
        std::ofstream(folder_.Path() / path, std::ios::binary) << AsText(file.bytes);

        StartCanvases();
        FrameLoop::Hook(FramePhase::Animation, ClipPlayer::AdvanceAll);
        ZoPerformanceManager::Ensure(SceneObject::Make("World"));
        SceneObject& eye = SceneObject::Make("Camera");
        eye.SetTag("MainCamera");
        eye.SetPosition({0, 1, -8});
        eye.Add<Camera>();
        const std::string asset = file.path.substr(0, file.path.find('.'));
        try {
            // "UI/a.slices.png" gives the path "UI/a" and the name "a". An exception is a refusal,
            // and the file is removed after it too.
            format_.use({file, asset, asset.substr(asset.rfind('/') + 1), SceneObject::Make("Object"),
                         Canvas::Make("Canvas", 0)});
        } catch (const std::exception&) {
        }
        remove(folder_.Path() / path);
    }

private:
    static void Forget() {
        FrameLoop::Reset();
        StartUp(StartPhase::BeforeScenes);
        // Comes last, since assets are unused only when the objects that held them are gone.
        AssetStore::ReleaseUnused();
    }

    Format format_;
    Clock::Manual clock_;
    // Destroyed after the destructor's body, so the store is reset before the folder goes.
    Files::TemporaryFolder folder_;
};

}  // namespace

std::vector<int> Spoiled::Ids() const {
    std::vector<int> ids = {149111071, 216001011, 189101309, 0};
    const auto lines = Split(Text(), '\n');
    // Spreads the picks over the file: 100 lines give steps of 9, so 12 lines. Nine characters
    // can't overflow an int, and lines without a number are left out.
    for (std::size_t i = 0; i < lines.size(); i += 1 + lines.size() / MostIds)
        if (const auto id = std::strtol(std::string(lines[i].substr(0, 9)).c_str(), nullptr, 10))
            ids.push_back(int(id));
    return ids;
}

void Spoiled::Play(int frames) const {
    DrawList list;
    for (; frames > 0; --frames) {
        // Time moves by hand, so two frames are 0.3 seconds on any machine.
        clock->Pass(0.15);
        FrameLoop::Step();
        for (const Camera* camera : Camera::All()) list.Build(*camera);
        for (Canvas* shown : Canvas::InOrder()) shown->Drawing();
    }
}

Reader ReaderOf(const Format& format) {
    return {format.name, Form::File, [format] { return SeedsOf(format); },
            [format] { return std::bind_front(&ContentRig::Take, std::make_shared<ContentRig>(format)); },
            format.briefly};
}

}  // namespace ZoMobile::Fuzz
