/*
 * Compares a download through HttpTransfer with one made by curl alone, both from a web server in
 * the same process and into the same file. It prints the two times and their ratio, and checks
 * only that the file arrived whole.
 */
#include <curl/curl.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <thread>

#include "base/files.h"
#include "net/http.h"
#include "realm/servers/web_server.h"

namespace ZoMobile {

namespace {

// 40 times 2 to the 20th, or 41,943,040 bytes.
constexpr std::size_t Size = 40 << 20;

template <class Work>
double Seconds(Work work) {
    auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// What the library does by itself, with nothing of ours around it.
void DownloadBare(const std::string& url, const std::filesystem::path& file) {
    CURL* curl = curl_easy_init();
    FILE* out = std::fopen(file.c_str(), "wb");
    curl_easy_setopt(curl, CURLOPT_URL, url.c_str());
    // With no write callback set, curl writes to this FILE by itself.
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, out);
    EXPECT_EQ(curl_easy_perform(curl), CURLE_OK);
    std::fclose(out);
    curl_easy_cleanup(curl);
}

void Download(const std::string& url, const std::filesystem::path& file) {
    // The transfer goes on by itself while this thread looks once a millisecond, so the waiting
    // adds about a millisecond at most to the time.
    HttpTransfer transfer({.url = url, .longestBody = 1LL << 40, .file = file});
    while (!transfer.Done()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_TRUE(transfer.Succeeded());
}

}  // namespace

TEST(DownloadBench, IsAsFastAsABareClient) {
    Realm::ServerLoop loop;
    std::string body(Size, 'a');
    // Port 0 lets the system choose a free one, which the address then uses.
    int port = Realm::ServeWeb(loop, 0, [&](const auto&) { return Realm::WebAnswer{.body = body}; });
    std::string url = "http://127.0.0.1:" + std::to_string(port) + "/file";
    Files::TemporaryFolder folder;
    std::filesystem::path file = folder.Path() / "file";

    double bare = 1e9, ours = 1e9;
    for (int round = 0; round < 3; ++round) {
        // Both take turns and keep their best of three, so that a slow moment of the machine
        // doesn't count against one of them alone.
        bare = std::min(bare, Seconds([&] { DownloadBare(url, file); }));
        ours = std::min(ours, Seconds([&] { Download(url, file); }));
    }
    EXPECT_EQ(std::filesystem::file_size(file), Size);
    std::printf("40 MB download: %.0f ms bare, %.0f ms ours, ratio %.2f\n", bare * 1e3, ours * 1e3,
                ours / bare);
}

}  // namespace ZoMobile
