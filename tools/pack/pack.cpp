/*
 * Gathers files in a map from path to content and moves them between folders, memory and zip
 * archives. A source passes through AddSource, where the end of its name picks a recipe, and Write
 * puts the map out in the order of its paths. Archive wraps the handle of libzip and turns its
 * failures into DataError. libzip reads what was added only in Close, so buffers and source
 * archives have to live until then.
 */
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
    // The node leaves the map whole, so the content is moved out and not copied.
    auto file = files_.extract(path);
    if (!file) throw DataError(path + " is missing");
    return std::move(file.mapped());
}

static Bytes ReadSource(const fs::path& file) {
    auto content = Files::Read(file);
    if (!content) throw DataError(file.string() + ": cannot be read");
    return std::move(*content);
}

Paths SourcesIn(const fs::path& folder) {
    Paths files;
    // The order is whatever the file system gives; a caller that depends on one has to sort.
    for (const auto& entry : fs::recursive_directory_iterator(folder))
        if (entry.is_regular_file() && !entry.path().filename().string().starts_with("."))
            files.push_back(entry);
    return files;
}

void Pack::AddAsItIs(const fs::path& folder, const fs::path& file) {
    Add(fs::relative(file, folder).generic_string(), ReadSource(file));
}

void Pack::AddSource(const fs::path& folder, const fs::path& file) {
    std::string path = fs::relative(file, folder).generic_string();
    Bytes content = ReadSource(file);
    try {
        if (const Recipe* recipe = FindRecipe(path)) {
            // "ui/a.layout.json" becomes "ui/a" here, which is what `makeWithOthers` gets, and
            // "ui/a.bytes" once the packed ending is added. The recipe may also add or take other
            // files of this pack.
            path.resize(path.size() - recipe->source.size());
            content = recipe->make ? recipe->make(content) : recipe->makeWithOthers(content, path, *this);
            path += recipe->packed;
        }
        Add(path, std::move(content));
    } catch (const DataError& error) {
        throw DataError(file.string() + ": " + error.what());
    }
}

void Pack::AddFolder(const fs::path& folder) {
    for (const fs::path& file : SourcesIn(folder)) AddSource(folder, file);
}

namespace {

class Archive {
public:
    // Unless Close succeeds, the deleter discards the changes, so an exception on the way leaves
    // an existing file as it was.
    Archive(const fs::path& file, int flags)
        : file_(file), zip_(zip_open(file.c_str(), flags, nullptr), &zip_discard) {
        if (!zip_) throw DataError(file.string() + ": cannot be opened");
    }
    zip_t* Get() const { return zip_.get(); }

    // The paths stand in the order of libzip's indices; JoinArchives counts along with them.
    std::vector<std::string> List() const {
        std::vector<std::string> paths;
        for (zip_int64_t i = 0; i < zip_get_num_entries(Get(), 0); ++i)
            paths.push_back(zip_get_name(Get(), i, 0));
        return paths;
    }
    // The source may be null when its creation failed; the archive then holds the reason. Once
    // added, it belongs to the archive.
    void Add(const std::string& path, zip_source_t* source) {
        Need(source);
        const zip_int64_t index = zip_file_add(Get(), path.c_str(), source, ZIP_FL_ENC_UTF_8);
        Need(index >= 0);
        // A fixed time stamp, the first day of the first month (1 << 5 | 1 = 0x21) in year 0 of
        // the DOS count. With the current time, the same files would give different archives.
        zip_file_set_dostime(Get(), zip_uint64_t(index), 0, 0x21, 0);
    }
    /// It takes the place of the old one in one step.
    void Close() {
        Need(zip_close(Get()) == 0);
        // A successful zip_close has freed the handle, so it must not be discarded again. After a
        // failure it is still there, for the message and for the deleter.
        zip_.release();
    }

private:
    void Need(bool done) const {
        if (!done) throw DataError(file_.string() + ": " + zip_strerror(Get()));
    }
    fs::path file_;
    std::unique_ptr<zip_t, decltype(&zip_discard)> zip_;
};

}  // namespace

void Pack::Write(const fs::path& file) const {
    Archive archive(file, ZIP_CREATE | ZIP_TRUNCATE);
    // The last 0 leaves the buffers with the map; libzip neither copies nor frees them.
    for (const auto& [path, content] : files_)
        archive.Add(path, zip_source_buffer(archive.Get(), content.data(), content.size(), 0));
    archive.Close();
}

std::vector<std::string> ListArchive(const fs::path& archive) { return Archive(archive, ZIP_RDONLY).List(); }

Bytes ReadFromArchive(const fs::path& archive, const std::string& path) {
    const Archive from(archive, ZIP_RDONLY);
    // Declared after the archive, so that it is closed before it.
    const std::unique_ptr<zip_file_t, decltype(&zip_fclose)> file(zip_fopen(from.Get(), path.c_str(), 0),
                                                                  zip_fclose);
    zip_stat_t known;
    if (!file || zip_stat(from.Get(), path.c_str(), 0, &known) != 0) throw DataError(path + " is missing");
    Bytes content(known.size);
    if (zip_fread(file.get(), content.data(), known.size) != zip_int64_t(known.size))
        throw DataError(path + " is broken");
    return content;
}

void JoinArchives(const std::vector<Paths>& groups, const fs::path& joined,
                  const std::function<bool(const std::string&)>& wanted) {
    // These stay open until the joined archive is closed, as its sources read from them. Growth of
    // the vector moves the wrappers, but the zip_t pointers kept in `files` stay valid.
    std::vector<Archive> parts;
    std::map<std::string, std::pair<zip_t*, zip_uint64_t>> files;
    for (const Paths& group : groups) {
        decltype(files) found;
        for (const fs::path& archive : group) {
            const Archive& part = parts.emplace_back(archive, ZIP_RDONLY);
            zip_uint64_t index = 0;
            for (const std::string& path : part.List())
                if (!found.emplace(path, std::pair(part.Get(), index++)).second)
                    throw DataError(path + " is there twice");
        }
        // merge leaves out paths that are already known: if the first group and the second both
        // have "a.png", the first one's stays. `found` starts empty for each group, so only
        // doubles within a group throw.
        files.merge(found);
    }
    fs::create_directories(joined.parent_path());
    Archive all(joined, ZIP_CREATE | ZIP_TRUNCATE);
    // Whole files are copied as they are compressed.
    for (const auto& [path, from] : files)
        if (!wanted || wanted(path))
            all.Add(path, zip_source_zip(all.Get(), from.first, from.second, 0, 0, -1));
    all.Close();
}

}  // namespace ZoMobile::Tools
