#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/event.h"
#include "engine/canvas/elements.h"
#include "engine/scene/scene_object.h"
#include "ui/layout/layout_style.h"

namespace ZoMobile {

class MerchantSlot;

/// A part of a layout on the screen: all of it, a group, or a row of a list. Its elements are known by the
/// ids of their nodes: exactly that id if there is one, else without regard to case. What is asked of an id
/// that is not there does nothing.
class LayoutPart {
public:
    LayoutPart() = default;

    /// Its own element; null once that is gone.
    SceneObject* Object() const;
    SceneObject* Element(std::string_view id) const;
    /// The component on the element of that id, or null:
    ///   if (auto* mark = view.Get<Image>("img_mark")) mark->SetColor(gold);
    /// Of several with the same id a whole layout means the last one, a part of it the first that fits.
    template <class T>
    T* Get(std::string_view id) const {
        return kinds::CastComponent<T>(FindComponent(id, kinds::IsA<T>));
    }
    /// The same for a node that the layout must have: throws DataError with its id.
    template <class T>
    T& Need(std::string_view id) const {
        T* found = Get<T>(id);
        if (!found) ThrowMissing(id);
        return *found;
    }
    /// Where the node lies, from this part's upper left corner, y down; the fallback where there is none.
    Rect RectOr(std::string_view id, Rect fallback) const;
    /// The first of that type and that id; a negative area type is any.
    SceneObject* Find(ZoUif::NodeType type, std::string_view id, int areaType = -1) const;

    /// Of the pictures right below this part the first with that number, or null. A bar's empty track is 0,
    /// and 1 fills it:
    ///   view.Part("progress_exp").Picture(1)->SetAmount(0.5f);
    Image* Picture(std::uint32_t number) const;

    void Active(std::string_view id, bool active) const;
    void Text(std::string_view id, std::string value) const;
    /// Whether a button can be used.
    void Enable(std::string_view id, bool enabled) const;
    /// Shows a button as pressed, or as it was.
    void Check(std::string_view id, bool on) const;
    /// Takes the place of what a tap did before. An element that is no button becomes one.
    void Click(std::string_view id, std::function<void()> handler) const;
    /// What may be typed into a text field; one of several lines begins in its upper left corner.
    void Edit(std::string_view id, const InputField::Settings& settings) const;
    /// Makes an area hold an item; null where there is none.
    MerchantSlot* Slot(std::string_view id) const;
    /// The same where it only shows one, with ShowItemIcon (ui/widgets/art_parts.h), and may be tapped.
    Image* Icon(std::string_view id, std::function<void()> tap = nullptr) const;
    /// Texts that read exactly so get the other wording.
    void Translate(std::initializer_list<std::pair<std::string_view, std::string_view>> wordings) const;

    /// A group or row as a part of its own, empty when it is not there.
    LayoutPart Part(std::string_view id) const;
    /// Numbered parts, "row0" to "row4" or "group_mail{:02}_line"; a row is made from its part:
    ///
    ///   struct LetterRow {
    ///       LayoutPart part;
    ///       std::uint32_t letter = 0;
    ///   };
    ///   rows_ = view.Rows<LetterRow>("group_mail", 5);
    template <class Row = LayoutPart>
    std::vector<Row> Rows(std::string_view ids, int count, int first = 0) const {
        std::vector<Row> rows;
        for (int i = first; i < first + count; ++i) rows.push_back(Row{Part(Numbered(ids, i))});
        return rows;
    }

protected:
    struct Elements;
    using Test = bool (*)(const Component&);
    [[noreturn]] static void ThrowMissing(std::string_view id);
    /// The places of the elements with that id, in the order in which they are asked.
    std::vector<std::size_t> Named(std::string_view id, bool lastFirst) const;
    static std::string Numbered(std::string_view ids, int number);
    Component* FindComponent(std::string_view id, Test test) const;

    std::shared_ptr<Elements> elements_;
    std::size_t first_ = 0, end_ = 0;  ///< itself and all below it, in the order of building
};

/// A layout as canvas elements below some parent, centred there. They go with the view.
class LayoutView final : public LayoutPart {
public:
    /// Throws DataError when the layout or one of its pictures is missing or broken; nothing is left then.
    LayoutView(const std::string& resource, Parent parent, const LayoutStyle& style = {});
    LayoutView(const ZoUif::Node& root, Parent parent, const LayoutStyle& style = {});
    /// An empty one, to be filled by code.
    LayoutView(Vec2 size, Parent parent);
    ~LayoutView();
    LayoutView(const LayoutView&) = delete;

    /// Everything stands on it; move and scale this.
    UiRect& Root() const { return *root_; }

    /// A button that has no handler of its own was tapped; its id comes in small letters.
    Event<const std::string&> OnClick;

private:
    struct Builder;
    Ref<UiRect> root_;
};

}  // namespace ZoMobile
