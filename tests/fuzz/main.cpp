#include <cstdio>

#include "base/files.h"
#include "base/log.h"
#include "tests/fuzz/mutations.h"

// READER=name CORPUS=folder fuzz [options of libFuzzer] [folder or inputs]. The seeds are put into CORPUS.
// Without a reader it lists them.

using namespace ZoMobile;
using namespace ZoMobile::Fuzz;

extern "C" std::size_t LLVMFuzzerMutate(std::uint8_t* data, std::size_t size, std::size_t most);

static std::optional<Mutator> mutator;
static Reader::Take take;

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    const char *name = std::getenv("READER"), *corpus = std::getenv("CORPUS");
    const auto reader = std::ranges::find(Readers(), name ? name : "", &Reader::name);
    if (reader == Readers().end()) {
        for (const Reader& known : Readers()) std::puts(known.name.c_str());
        std::exit(name ? 2 : 0);
    }
    Log::SetLowestLevel(std::getenv("LOG") ? LogLevel::Info : LogLevel::Error);
    const std::vector<Bytes> seeds = reader->seeds();
    for (std::size_t i = 0; corpus && i < seeds.size(); ++i)
        Files::Replace(std::filesystem::path(corpus) / ("seed-" + std::to_string(i)), seeds[i]);
    mutator.emplace(reader->form, seeds);
    mutator->taps = true;
    mutator->helper = [](Bytes& bytes) {
        const std::size_t size = bytes.size();
        bytes.resize(size + 64);
        bytes.resize(LLVMFuzzerMutate(bytes.data(), size, bytes.size()));
    };
    take = reader->start();
    // The fuzzer ends by exit, which would take down what is static while the reader's world still stands.
    on_exit([](int status, void*) { std::_Exit(status); }, nullptr);
    return 0;
}

extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size, std::size_t most,
                                               unsigned seed) {
    const Bytes spoiled = mutator->Spoil({data, size}, seed);
    size = std::min(spoiled.size(), most);
    std::copy_n(spoiled.begin(), size, data);
    return size;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    take({data, size});
    return 0;
}
