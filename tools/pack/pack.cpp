#include "tools/pack/pack.h"

#include <zip.h>

#include <memory>

#include "base/files.h"
#include "tools/pack/recipes.h"

namespace ZoMobile::Tools {

namespace fs = std::filesystem;

void Pack::Add(const std::string& path, Bytes content) {
    if (!files_.emplace(path, std::move(content)).second) throw DataError(path + " is there twice");
}

Bytes Pack::Take(const std::string& path) {
    auto file = files_.extract(path);
    if (!file) throw DataError(path + " is missing");
    return std::move(file.mapped());
}

void Pack::AddFolder(const fs::path& folder) {
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        if (!entry.is_regular_file() || entry.path().filename().string().starts_with(".")) continue;
        std::string path = fs::relative(entry.path(), folder).generic_string();
        auto content = Files::Read(entry.path());
        if (!content) throw DataError(entry.path().string() + ": cannot be read");
        try {
            if (const Recipe* recipe = FindRecipe(path)) {
                path.resize(path.size() - recipe->source.size());
                content =
                    recipe->make ? recipe->make(*content) : recipe->makeWithOthers(*content, path, *this);
                path += recipe->packed;
            }
            Add(path, std::move(*content));
        } catch (const DataError& error) {
            throw DataError(entry.path().string() + ": " + error.what());
        }
    }
}

void Pack::Write(const fs::path& archive) const {
    std::unique_ptr<zip_t, decltype(&zip_discard)> zip(
        zip_open(archive.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr), &zip_discard);
    auto need = [&](bool done) {
        if (!done)
            throw DataError(archive.string() + ": " + (zip ? zip_strerror(zip.get()) : "cannot be written"));
    };
    need(zip != nullptr);
    for (const auto& [path, content] : files_) {
        zip_source_t* source = zip_source_buffer(zip.get(), content.data(), content.size(), 0);
        need(source);
        zip_int64_t index = zip_file_add(zip.get(), path.c_str(), source, ZIP_FL_ENC_UTF_8);
        need(index >= 0);
        // The same sources make the same archive.
        zip_file_set_dostime(zip.get(), zip_uint64_t(index), 0, 0x21, 0);
    }
    need(zip_close(zip.get()) == 0);
    zip.release();
}

}  // namespace ZoMobile::Tools
