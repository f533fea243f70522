#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "content/traced_load.h"

namespace ZoMobile {

/// Assets that are loaded without holding up a frame, at most four at a time, and remembered, missing ones
/// too. Ask TryLoad each frame until it answers true.
class ZoAsyncResourceCache {
public:
    template <class T>
    static Ref<T> Load(std::string_view path) {
        auto [place, first] = Loaded().try_emplace(KeyOf<T>(path));
        if (first) place->second = TracedLoad<T>(path);
        return As<T>(place->second);
    }

    template <class T>
    static bool TryLoad(std::string_view path, Ref<T>& asset) {
        Poll();
        asset = nullptr;
        Key key = KeyOf<T>(path);
        if (auto found = Loaded().find(key); found != Loaded().end()) {
            asset = As<T>(found->second);
            return true;
        }
        if (Pending().size() < MostPending && !Pending().contains(key))
            Pending().emplace(std::move(key), std::make_unique<PendingOf<T>>(path));
        return false;
    }

    /// For a file of which something else was made, once and for all.
    template <class T>
    static void Forget(std::string_view path) {
        Loaded().erase(KeyOf<T>(path));
    }

    /// Keeps what has arrived; called by TryLoad, and once a frame.
    static void Poll() {
        for (auto it = Pending().begin(); it != Pending().end();) {
            if (!it->second->Done()) {
                ++it;
                continue;
            }
            Loaded()[it->first] = it->second->Result();
            it = Pending().erase(it);
        }
    }
    static void Reset() {
        Loaded().clear();
        Pending().clear();
    }
    static int PendingCount() { return static_cast<int>(Pending().size()); }

private:
    static constexpr std::size_t MostPending = 4;
    using Key = std::pair<std::string, const void*>;

    struct PendingLoad {
        virtual ~PendingLoad() = default;
        virtual bool Done() = 0;
        virtual Ref<Object> Result() = 0;
    };
    template <class T>
    struct PendingOf : PendingLoad {
        explicit PendingOf(std::string_view path) : load(ZoContentResources::LoadAsync<T>(path)) {}
        bool Done() override { return load.Done(); }
        Ref<Object> Result() override { return load.Result(); }
        AssetLoad<T> load;
    };

    template <class T>
    static Key KeyOf(std::string_view path) {
        static const char type = 0;
        return {std::string(path), &type};
    }
    template <class T>
    static Ref<T> As(const Ref<Object>& object) {
        return Ref<T>(static_cast<T*>(object.Get()));
    }
    static std::map<Key, Ref<Object>>& Loaded() {
        static std::map<Key, Ref<Object>> loaded;
        return loaded;
    }
    static std::map<Key, std::unique_ptr<PendingLoad>>& Pending() {
        static std::map<Key, std::unique_ptr<PendingLoad>> pending;
        return pending;
    }
};

}  // namespace ZoMobile
