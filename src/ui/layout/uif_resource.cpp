#include "content/content_resources.h"
#include "ui/layout/uif.h"

namespace ZoMobile {

ZoUif::Node ZoUif::Open(const std::string& resource) {
    auto file = ZoContentResources::Load<DataAsset>(resource);
    if (!file) throw DataError("UIF missing: " + resource);
    return ZoUifJson::IsJson(file->Data()) ? ZoUifJson::Load(AsText(file->Data())) : Load(file->Data());
}

}  // namespace ZoMobile
