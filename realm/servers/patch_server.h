#pragma once

#include <functional>
#include <map>
#include <string>

#include "realm/folders.h"
#include "realm/servers/web_server.h"

namespace ZoMobile::Realm {

/// Stands in for the server that keeps clients up to date: a manifest, a catalog and files.
class PatchServer {
public:
    PatchServer();
    void Open(ServerLoop& loop, int port);

    /// Base address of the manifest.
    const std::string& Address() const { return address_; }

    /// Adds or replaces a file of the content; from then on there is a new version of it.
    void Publish(const std::string& path, std::string content);
    /// Publishes all files below a folder; by default the bundles that the packer has written.
    void Deliver(const std::filesystem::path& folder = DeliveredContent());
    /// What the server says about the newest app, as JSON; none at first.
    void SetNewestApp(std::string json);
    /// May change any answer before it goes out; the path is that of the file.
    using Fault = std::function<void(const std::string& path, WebAnswer& answer)>;
    void SetFault(Fault fault);

private:
    void Keep(const std::string& path, std::string content);
    WebAnswer Answer(const WebRequest& request) const;
    std::string Manifest() const;

    ServerLoop* loop_ = nullptr;
    std::string address_;
    struct File {
        std::size_t size = 0;
        std::string digest, content;
        std::filesystem::path source;  ///< in place of the content: it is read when it is asked for
    };
    std::map<std::string, File> files_;
    std::string newestApp_;
    Fault fault_;
};

}  // namespace ZoMobile::Realm
