/*
 * Keeps settings as a sorted map in memory, bound to one JSON file. Open fills the map, the
 * getters and setters work on it alone, and Save writes it out whole. Every change raises a flag
 * that Save tests, so an unchanged map costs no write. Until Open has named a file, Save does
 * nothing.
 */
#include "base/settings.h"

#include <functional>
#include <map>
#include <system_error>

#include "base/files.h"
#include "base/json.h"
#include "base/log.h"

namespace ZoMobile::Settings {

static std::map<std::string, JsonValue, std::less<>> values;
static std::filesystem::path file;
static bool changed = false;

static const JsonValue* Find(std::string_view key) {
    auto found = values.find(key);
    return found == values.end() ? nullptr : &found->second;
}

static void Put(std::string_view key, JsonValue value) {
    auto found = values.find(key);
    if (found == values.end())
        values.emplace(key, std::move(value));
    else
        found->second = std::move(value);
    changed = true;
}

int GetInt(std::string_view key, int fallback) {
    const JsonValue* value = Find(key);
    // A value of another kind counts as missing and gives the fallback, not an error.
    return value && value->IsInteger() ? static_cast<int>(value->AsInteger()) : fallback;
}
float GetFloat(std::string_view key, float fallback) {
    const JsonValue* value = Find(key);
    // Integers are refused too: a number held as an integer gives the fallback here.
    return value && value->IsNumber() && !value->IsInteger() ? static_cast<float>(value->AsNumber())
                                                             : fallback;
}
std::string GetText(std::string_view key, std::string_view fallback) {
    const JsonValue* value = Find(key);
    return value && value->IsText() ? value->AsString() : std::string(fallback);
}
bool Has(std::string_view key) { return Find(key) != nullptr; }

void SetInt(std::string_view key, int value) { Put(key, value); }
void SetFloat(std::string_view key, float value) { Put(key, static_cast<double>(value)); }
void SetText(std::string_view key, std::string_view value) { Put(key, std::string(value)); }
void Delete(std::string_view key) {
    if (auto found = values.find(key); found != values.end()) {
        values.erase(found);
        changed = true;
    }
}

/// What stands under a key and its longer ones, which leaves the settings.
static std::map<std::string, JsonValue, std::less<>> Take(const std::string& key) {
    std::map<std::string, JsonValue, std::less<>> taken;
    if (auto own = values.extract(key)) taken.insert(std::move(own));
    // Sorting keeps the keys with this prefix together, so the loop ends at the first other one.
    // For "hud" it takes "hud.scale" but not "hudson". The iterator steps on before extract takes
    // its node away.
    for (auto at = values.lower_bound(key + "."); at != values.end() && at->first.starts_with(key + ".");)
        taken.insert(values.extract(at++));
    changed |= !taken.empty();
    return taken;
}

void Move(std::string_view from, std::string_view to) {
    // Without this, clearing the target would throw away the very values to be moved.
    if (from == to) return;
    Take(std::string(to));
    // The rest of the key after the old name is kept: from "a" to "b", "a.x" becomes "b.x". The
    // target was cleared before, even if nothing stands under the old name.
    for (auto& [key, value] : Take(std::string(from)))
        Put(std::string(to).append(key, from.size()), std::move(value));
}

void Open(std::filesystem::path path) {
    Reset();
    file = std::move(path);
    auto text = Files::ReadText(file);
    // A missing file is no error: its path is already kept, so the first Save after a change
    // writes there.
    if (!text) return;
    try {
        for (const auto& [key, value] : ParseJson(*text).Entries()) values.emplace(key, value);
    } catch (const JsonError& error) {
        values.clear();
        Log::Warn("ZOMOBILE_SETTINGS: {} is broken and was put aside: {}", file.string(), error.what());
        std::error_code ignored;
        std::filesystem::rename(file, file.string() + ".broken", ignored);
    }
}

void Save() {
    if (!changed || file.empty()) return;
    JsonValue::Members members(values.begin(), values.end());
    try {
        Files::Replace(file, ToJsonText(std::move(members), 1));
        // Cleared only after the write succeeded, so a failed one is tried again at the next Save.
        changed = false;
    } catch (const std::exception& error) {
        Log::Exception("ZOMOBILE_SETTINGS", error);
    }
}

void Reset() {
    values.clear();
    file.clear();
    changed = false;
}

}  // namespace ZoMobile::Settings
