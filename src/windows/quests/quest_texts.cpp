/*
 * Finds quest texts by id and NPC portraits by name. The texts come from tab-separated tables held
 * in LazyTable, and lookups return pointers into them, or null for an unknown id.
 */
#include "windows/quests/quest_texts.h"

#include <unordered_map>

#include "base/log.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "catalogs/table_rows.h"
#include "content/content_resources.h"
#include "engine/draw/texture.h"

namespace ZoMobile {

namespace {

using Texts = std::unordered_map<int, std::string>;

Texts LoadTable(std::string_view path) {
    Texts texts;
    const auto rows = ReadTabTable(path);
    // A missing table is logged and leaves an empty map, so its lookups give null.
    if (!rows) return Log::Warn("ZOMOBILE_QUEST_MENU: tablo yok {}", path), texts;
    // The text is cut from the whole line after the first field, so tabs inside it survive. A
    // repeated id keeps its last text.
    for (const TableRow& row : *rows)
        if (const auto id = row.TryNumber<int>(0); id && row.Size() > 1)
            texts[*id] =
                Replaced(Replaced(row.Line().substr(row.Text(0).size() + 1), "\\n", "\n"), "\\\\", "\\");
    return texts;
}

LazyTable<Texts> talk{[] { return LoadTable("UI/ZO/quest_talk"); }};
LazyTable<Texts> menu{[] { return LoadTable("UI/ZO/quest_menu"); }};
LazyTable<Texts> talkImage{[] { return LoadTable("UI/ZO/quest_talk_img"); }};
LazyTable<std::unordered_map<std::string, Ref<Sprite>>> portraits;

const std::string* Find(const Texts& texts, int id) {
    const auto found = texts.find(id);
    return found == texts.end() ? nullptr : &found->second;
}

}  // namespace

const std::string* QuestTexts::Talk(int id) { return Find(*talk, id); }
const std::string* QuestTexts::Menu(int id) { return Find(*menu, id); }
const std::string* QuestTexts::TalkImage(int id) { return Find(*talkImage, id); }

Ref<Sprite> QuestTexts::Portrait(const std::string& name) {
    if (name.empty()) return nullptr;
    Ref<Sprite>& sprite = (*portraits)[name];
    // A failed load leaves a null entry, so the next call for that name tries again.
    if (!sprite)
        if (auto texture = ZoContentResources::Load<Texture>("UI/ZO/npcimg/" + name))
            sprite = Sprite::Whole(texture);
    return sprite;
}

}  // namespace ZoMobile
