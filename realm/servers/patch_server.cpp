/*
 * Answers web requests below /content/ with kept files, a manifest made from them and news of the
 * app. Publish, Deliver and the setters hand their change to the loop's thread, where requests are
 * answered too, so files_ needs no lock. They need Open first, as loop_ is null until then.
 */
#include "realm/servers/patch_server.h"

#include "base/crypto.h"
#include "base/files.h"
#include "base/json.h"

namespace ZoMobile::Realm {

static constexpr std::string_view Root = "/content/";

/// Names every asset of the bundles; this content has none.
static constexpr const char* EmptyCatalog =
    R"({"format": 1, "vantorVersion": "vantor-1", "platform": "Android", "bundles": [], "resources": []})";

// Calls Keep directly, as there is no loop yet to go through.
PatchServer::PatchServer() { Keep("catalog/content.json", EmptyCatalog); }

void PatchServer::Open(ServerLoop& loop, int port) {
    loop_ = &loop;
    port = ServeWeb(loop, port, [this](const WebRequest& request) { return Answer(request); });
    address_ = "http://127.0.0.1:" + std::to_string(port) + std::string(Root);
}

void PatchServer::Publish(const std::string& path, std::string content) {
    loop_->Do([&] { Keep(path, std::move(content)); });
}

void PatchServer::Keep(const std::string& path, std::string content) {
    // The braces evaluate from left to right, so size and digest are taken before the content is
    // moved away.
    files_[path] = {content.size(), LowerHex(Sha256::Of(AsBytes(content))), std::move(content)};
}

void PatchServer::Deliver(const std::filesystem::path& folder) {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (!entry.is_regular_file()) continue;
        // Read on the caller's thread, so the loop goes on serving meanwhile. Only size and digest
        // are kept: Answer reads the file again, so it must not change until the next Deliver.
        const Bytes content = Files::Read(entry).value();
        const File file{content.size(), LowerHex(Sha256::Of(content)), "", entry.path()};
        loop_->Do([&] { files_[entry.path().lexically_relative(folder).generic_string()] = file; });
    }
}

void PatchServer::SetNewestApp(std::string json) {
    loop_->Do([&] { newestApp_ = std::move(json); });
}

void PatchServer::SetFault(Fault fault) {
    loop_->Do([&] { fault_ = std::move(fault); });
}

std::string PatchServer::Manifest() const {
    JsonValue files = JsonValue::Array(), manifest;
    // The map is sorted by path, so equal files give equal text, whatever order they came in.
    for (const auto& [path, kept] : files_) {
        JsonValue file;
        file.Set("path", path);
        file.Set("size", static_cast<std::int64_t>(kept.size));
        file.Set("sha256", kept.digest);
        files.Add(std::move(file));
    }
    manifest.Set("platform", "Android");
    // At the same version a client compares sizes only, so it follows from the content, also from run to run.
    const Digest all = Sha256::Of(AsBytes(ToJsonText(files)));
    // Only 30 bits of the digest count, so the version runs from 1 to 2^30 and fits a signed
    // 32-bit number: the bytes 1, 2, 0, 0 give 1 + 1 + 512 = 514.
    manifest.Set("contentVersion", 1 + (all[0] | all[1] << 8 | all[2] << 16 | (all[3] & 0x3F) << 24));
    manifest.Set("files", std::move(files));
    return ToJsonText(manifest);
}

WebAnswer PatchServer::Answer(const WebRequest& request) const {
    std::string path = request.path.starts_with(Root) ? request.path.substr(Root.size()) : "";
    WebAnswer answer;
    if (auto file = files_.find(path); file != files_.end())
        answer.body = file->second.source.empty()
                          ? file->second.content
                          : std::string(AsText(Files::Read(file->second.source).value_or(Bytes())));
    else if (path == "version.json")
        answer.body = Manifest();
    else if (path == "apk.json" && !newestApp_.empty())
        answer.body = newestApp_;
    else
        answer.status = 404;
    // Runs last, so it can change a 404 as well.
    if (fault_) fault_(path, answer);
    return answer;
}

}  // namespace ZoMobile::Realm
