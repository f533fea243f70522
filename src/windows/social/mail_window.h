#pragma once

#include <optional>
#include <set>
#include <vector>

#include "session/items/item_slot.h"
#include "session/owed_answers.h"
#include "session/social/letters.h"
#include "ui/window.h"

namespace ZoMobile {

/// The letter box: new letters, those that were read, and one that is being written. A letter always carries
/// one item of the bag.
class ZoMailWindow final : public ZoWindow {
public:
    /// Opens the current client's with a new letter.
    static void Compose(const std::string& recipient, const std::string& subject);

    ZoMailWindow();
    void OnFrame() override;

private:
    static constexpr std::uint32_t ItemFee = 10000;
    static constexpr int LongestSubject = 31;
    enum class Tab { New, History, Write };
    struct List {
        std::vector<Letter> letters;
        std::vector<LayoutPart> rows;
        int page = 0;

        int Pages() const;
        /// Null where the row is empty.
        const Letter* At(std::size_t row) const;
    };

    static WindowLayout Layout(const char* suffix, int order, Vec2 offset);
    static void Complain(const std::string& text);
    static void Confirm(const std::string& text);

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override;
    void Build(LayoutView& view) override;
    void BuildRows(LayoutView& view, bool history);
    void OnOpened() override;
    void OnClosed() override;
    void Click(const std::string& id);
    void Select(Tab tab);
    void RequestList();
    void Turn(int pages);
    void Draw(bool history);
    void TickPage();
    void DeleteTicked();
    void AskToDelete(const std::string& question, std::vector<std::uint32_t> ids);
    void Announce(int count, bool arrived);

    // Reading; mail_reading.cpp.
    void BuildReading(LayoutView& view);
    void ShowLetter(std::uint32_t id, const std::string& body);
    void OnItemTaken(int result);

    // Writing; mail_writing.cpp.
    void BuildWriting(LayoutView& view);
    void Begin(const std::string& recipient, const std::string& subject);
    std::string Typed(const char* field);
    void Type(const char* field, std::string_view text);
    ZoItemSlot BagItem(int position) const;
    void DrawWriting();
    void TogglePicker();
    void HidePicker();
    /// -1 takes it off.
    void Attach(int position);
    void ToggleAddresses();
    void ListAddresses();
    void Send();
    void OnSent(int result);

    Tab tab_ = Tab::New;
    List fresh_, history_;
    std::set<std::uint32_t> checks_;
    std::optional<Letter> current_;      ///< that the reading frame shows
    OwedAnswers<std::uint32_t> taking_;  ///< letters whose gift was asked for
    WindowFrame reading_, addresses_, alarm_;

    LayoutPart writing_;
    Ref<InputField> message_;
    Ref<Label> hint_;
    Ref<SceneObject> picker_;
    std::vector<Ref<MerchantSlot>> pickerSlots_;
    int attachPos_ = -1;
    std::uint32_t attachItem_ = 0;
    OwedAnswers<std::string> sending_;  ///< what stands in letters on their way
};

}  // namespace ZoMobile
