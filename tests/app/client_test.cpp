/*
 * Starts whole clients offscreen on a temporary folder and looks at what they leave there or how
 * they refuse to start. The first test runs two clients one after the other on the same data; the
 * second feeds one broken deployment after another.
 */
#include "app/client.h"

#include <gmock/gmock.h>

#include "app/options.h"
#include "base/deployment.h"
#include "base/files.h"
#include "base/settings.h"
#include "engine/platform/input.h"
#include "tests/folders.h"

using namespace ZoMobile;

TEST(Client, KeepsItsSettingsAndSavesPicturesOnRequest) {
    Files::TemporaryFolder folder;
    Options options;
    options.offscreen = true;
    options.device.screenSize = {320, 180};
    options.data = folder.Path() / "data";
    options.pictures = folder.Path() / "pictures";
    options.content = Tests::Assets();
    {
        Client client(options);
        EXPECT_TRUE(client.Frame());
        Settings::SetInt("ZO.Test", 5);
        // Pushed before the frame that handles it; one press must leave just one file in the
        // folder of pictures.
        Input::Push({.kind = InputEvent::Kind::KeyDown, .key = Key::F12});
        EXPECT_TRUE(client.Frame());
        // Quit only asks for the end; the next Frame reports it by returning false.
        Client::Quit();
        EXPECT_FALSE(client.Frame());
    }
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(options.pictures), {}), 1);
    {
        // The first client is gone by now, so the 5 can have reached this one only through the
        // data folder or the settings still in memory.
        Client client(options);
        EXPECT_EQ(Settings::GetInt("ZO.Test"), 5);
    }
    // Content that is not there ends the constructor with an exception.
    options.content = folder.Path() / "nothing.zip";
    EXPECT_THROW(Client{options}, std::runtime_error);
    Settings::Reset();
}

TEST(Client, EndsAtOnceWithAMistakeInItsDeployment) {
    Files::TemporaryFolder folder;
    Options options;
    options.data = folder.Path() / "data";
    options.deployment = folder.Path() / "own.json";
    // Each text has one mistake, and the message must lead to it by section and name. The last is
    // cut short, so only the part with the file's path is compared.
    for (const auto& [text, mistake] : std::vector<std::pair<const char*, const char*>>{
             {R"({"website": {"brandAddress": 5}})", "website: brandAddress: "},
             {R"({"patch": {"checkOnStartup": "yes"}})", "patch: checkOnStartup: "},
             {R"({"servers": {"loginPort": "15100"}})", "servers: loginPort: "},
             {R"({"servers": {"loginhost": "a"}})", "servers: there is no value loginhost"},
             {R"({"password": 5})", "password: "},
             {R"({"server": {}})", "there is no section server"},
             {R"({"servers": {})", ""},
         }) {
        Files::Replace(options.deployment, text);
        try {
            Client client(options);
            // Reached only when the constructor has accepted the text.
            ADD_FAILURE() << text;
        } catch (const DataError& error) {
            EXPECT_THAT(error.what(), testing::StartsWith("the deployment file " +
                                                          options.deployment.string() + ": " + mistake));
        }
    }
    // The deployment is shared by the whole process; an empty one takes its place for the tests
    // that follow.
    Deployment::Use("{}");
    Settings::Reset();
}
