#include "base/deployment.h"

#include "base/files.h"

namespace ZoMobile::Deployment {

static JsonValue values;

void Open(const std::filesystem::path& file) {
    auto text = Files::ReadText(file);
    if (!text) throw DataError("cannot read the deployment file " + file.string());
    Use(*text);
}

void Use(std::string_view json) {
    JsonValue read = ParseJson(json);
    read.Entries();
    values = std::move(read);
}

const JsonValue& Section(std::string_view name) { return values[name]; }

}  // namespace ZoMobile::Deployment
