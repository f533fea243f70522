#include "net/http.h"

#include <gmock/gmock.h>

#include <thread>

#include "base/files.h"
#include "realm/servers/web_server.h"

namespace ZoMobile {

using namespace std::chrono_literals;
using Realm::WebAnswer;
using Realm::WebRequest;

struct Http : testing::Test {
    HttpRequest To(const std::string& path) const {
        return {.url = "http://127.0.0.1:" + std::to_string(port) + path, .idleSeconds = 1};
    }
    static HttpTransfer Fetch(HttpRequest request) {
        HttpTransfer transfer(std::move(request));
        while (!transfer.Done()) std::this_thread::sleep_for(1ms);
        return transfer;
    }
    WebAnswer Respond(const WebRequest& request) {
        asked = request;
        return answer;
    }

    WebRequest asked;
    WebAnswer answer;
    Realm::ServerLoop loop;
    int port = Realm::ServeWeb(loop, 0, [this](const auto& request) { return Respond(request); });
    Files::TemporaryFolder folder;
    std::filesystem::path file = folder.Path() / "part";
};

TEST_F(Http, GetsATextAndPostsAForm) {
    answer.body = "hello";
    auto got = Fetch(To("/a?b=c"));
    EXPECT_TRUE(got.Succeeded());
    EXPECT_EQ(got.Body(), "hello");
    EXPECT_EQ(asked.query, "b=c");

    answer.status = 404;
    HttpRequest form = To("/form");
    form.headers = {{"Cache-Control", "no-cache"}};
    form.form = {{"account", "a&b"}, {"pass", "ş "}};
    auto refused = Fetch(form);
    EXPECT_FALSE(refused.Succeeded());
    EXPECT_EQ(refused.Status(), 404);
    EXPECT_EQ(refused.Error(), "");
    EXPECT_EQ(asked.method, "POST");
    EXPECT_EQ(asked.body, "account=a%26b&pass=%C5%9F%20");
    EXPECT_EQ(asked.headers["cache-control"], "no-cache");
}

TEST_F(Http, FollowsNoRedirectUnlessAskedAndNoOtherScheme) {
    answer = {302, "", {{"Location", "/there"}}};
    EXPECT_EQ(Fetch(To("/here")).Status(), 302);
    HttpRequest local = To("/");
    local.url = "file:///etc/hostname";
    auto refused = Fetch(local);
    EXPECT_EQ(refused.Status(), 0);
    EXPECT_NE(refused.Error(), "");
}

TEST_F(Http, GoesOnWithABrokenDownload) {
    answer.body = std::string(300'000, 'a') + "end";
    answer.breakAfter = 200'000;
    HttpRequest request = To("/file");
    request.file = file;
    auto broken = Fetch(request);
    EXPECT_FALSE(broken.Succeeded());
    EXPECT_EQ(broken.Received(), 200'000);

    answer.breakAfter = std::string::npos;
    request.resumeAt = 200'000;
    auto rest = Fetch(request);
    EXPECT_TRUE(rest.Succeeded());
    EXPECT_EQ(rest.Received(), 100'003);
    EXPECT_EQ(Files::ReadText(file), answer.body);
}

TEST_F(Http, WritesOnlyTheAnswerThatWasAskedFor) {
    struct Case {
        std::int64_t resumeAt;
        int status;
    } cases[] = {{0, 503}, {3, 404}, {3, 200}};
    for (auto [resumeAt, status] : cases) {
        Files::Replace(file, "old");
        answer = {.status = status, .body = "<html>", .takesRanges = false};
        HttpRequest request = To("/file");
        request.file = file;
        request.resumeAt = resumeAt;
        auto refused = Fetch(request);
        EXPECT_FALSE(refused.Succeeded());
        EXPECT_EQ(refused.Status(), status);
        EXPECT_EQ(refused.Received(), 0);
        EXPECT_EQ(Files::ReadText(file), "old");
    }
}

TEST_F(Http, GivesUpOnASilentServer) {
    answer.body = "hello";
    answer.stallAfter = 2;
    auto stalled = Fetch(To("/"));
    EXPECT_FALSE(stalled.Succeeded());
    EXPECT_NE(stalled.Error(), "");
}

TEST_F(Http, WritesNothingMoreOnceItIsDropped) {
    answer.body = std::string(50'000'000, 'a');
    HttpRequest request = To("/file");
    request.file = file;
    request.idleSeconds = 60;  // a busy machine takes its time over so large an answer
    std::uintmax_t size;
    {
        HttpTransfer transfer(request);
        while (transfer.Received() == 0 && !transfer.Done()) std::this_thread::yield();
    }
    size = std::filesystem::file_size(file);
    std::this_thread::sleep_for(20ms);
    EXPECT_EQ(std::filesystem::file_size(file), size);
    EXPECT_LT(size, answer.body.size());
}

}  // namespace ZoMobile
