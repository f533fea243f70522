#include <gtest/gtest.h>

#include <set>

#include "base/files.h"
#include "base/log.h"
#include "tests/folders.h"
#include "tests/fuzz/mutations.h"

// The same inputs in every run: those that once found something, and some from a fixed seed. Coverage does
// not steer them, since it depends on threads. A crash or a sanitizer ends the program; that is the failure.

namespace ZoMobile::Fuzz {

struct Hostile : testing::TestWithParam<std::size_t> {
    Hostile() { Log::SetLowestLevel(LogLevel::Error); }
};

TEST_P(Hostile, InputIsSurvived) {
    const Reader& reader = Readers()[GetParam()];
    const std::vector<Bytes> seeds = reader.seeds();
    ASSERT_FALSE(seeds.empty()) << "the content has no such file";
    const Reader::Take take = reader.start();

    std::error_code none;
    const std::filesystem::directory_iterator found(Tests::SourceFolder() / "tests/fuzz/found" / reader.name,
                                                    none);
    for (const std::filesystem::path& file : std::set(begin(found), end(found))) {
        std::printf("%s\n", file.filename().c_str());
        take(*Files::Read(file));
    }
    Mutator mutator(reader.form, seeds);
    for (int i = 0; i < reader.briefly; ++i) take(mutator.Spoil(seeds[i * 7919 % seeds.size()], i));
}

INSTANTIATE_TEST_SUITE_P(Readers, Hostile, testing::Range<std::size_t>(0, Readers().size()),
                         [](const auto& info) { return Readers()[info.param].name; });

}  // namespace ZoMobile::Fuzz
