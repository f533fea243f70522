#pragma once

#include <functional>

#include "base/crypto.h"
#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

/// What this very program has made before, kept in a folder that all checkouts share. What nobody has asked
/// for in a week is thrown away.
class KeptWork {
public:
    explicit KeptWork(std::filesystem::path folder);
    /// The archive that `make` gives for these sources; it is called only when none is kept.
    std::filesystem::path ArchiveOf(const Pack& sources, const std::function<Pack()>& make) const;

private:
    std::filesystem::path folder_;
    Digest program_{};
};

/// The main function of a tool that takes at least so many paths, and says in one line what went wrong.
int RunTool(int count, char** arguments, int least, const std::function<void(const Paths&)>& work);

}  // namespace ZoMobile::Tools
