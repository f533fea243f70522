/*
 * Times how long it takes to check a content folder in which all files are already right. The test
 * writes the files and their hashes, serves the version list from a local web server and hashes
 * the files one by one as a yardstick. Then a ZoPatchDownloader does the whole check, stepped
 * frame by frame until it reports a result. It prints both times and their ratio.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>

#include "base/clock.h"
#include "base/crypto.h"
#include "base/deployment.h"
#include "base/files.h"
#include "base/settings.h"
#include "content/patch_config.h"
#include "content/patch_downloader.h"
#include "realm/servers/web_server.h"

namespace ZoMobile {

/// Hashes a complete folder against a new content version. ZO_BENCH_MB=1024 gives it the size of a real one.
TEST(PatchBench, ChecksFilesOnEveryCore) {
    const char* wanted = std::getenv("ZO_BENCH_MB");
    // The size is rounded down to files of 4 MB: 64 gives 16 files, 1024 gives 256. Text that atoi
    // can't read counts as 0 and is raised to 8, so there are at least two files.
    int files = (wanted ? std::max(8, std::atoi(wanted)) : 64) / 4;
    Files::TemporaryFolder folder;
    Files::SetPersistentFolder(folder.Path());
    Settings::Reset();

    ZoPatchVersion version;
    version.contentVersion = 1;
    Bytes content(4 << 20);
    for (int i = 0; i < files; ++i) {
        // One byte in 64 is enough to tell the files apart: file 0 starts with 0, file 1 with 1.
        for (std::size_t at = 0; at < content.size(); at += 64)
            content[at] = static_cast<std::uint8_t>(at / 64 + i);
        std::string path = i == 0 ? "catalog/content.json" : "Android/" + std::to_string(i) + ".bundle";
        Files::Replace(ZoPatchLocalState::LocalPathFor(path), content);
        version.files.push_back(
            {path, static_cast<std::int64_t>(content.size()), LowerHex(Sha256::Of(content))});
    }
    Realm::ServerLoop loop;
    // Port 0 lets the system pick a free one, which the address below needs.
    int port = Realm::ServeWeb(
        loop, 0, [text = WriteJson(version)](const auto&) { return Realm::WebAnswer{.body = text}; });
    Deployment::Use(R"({"patch": {"patchBaseUrl": "http://127.0.0.1:)" + std::to_string(port) + R"(/"}})");

    auto seconds = [](auto work) {
        auto start = std::chrono::steady_clock::now();
        work();
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    };
    double plain = seconds([&] {
        for (const auto& file : version.files) Sha256::OfFile(ZoPatchLocalState::LocalPathFor(file.path));
    });
    ZoPatchDownloader patch;
    std::string result;
    patch.Finished.Subscribe([&](bool, const std::string& code) { result = code; });
    double checked = seconds([&] {
        patch.BeginCheckAndPatch();
        // Nothing moves on by itself here: the frames drive the patcher until Finished brings a
        // code.
        while (result.empty()) {
            Clock::BeginFrame();
            patch.Step();
        }
    });
    EXPECT_EQ(result, "patched");
    std::printf("%d MB checked: %.0f ms hashed one by one, %.0f ms by the client, ratio %.2f\n", files * 4,
                plain * 1e3, checked * 1e3, checked / plain);
    Deployment::Use("{}");
}

}  // namespace ZoMobile
