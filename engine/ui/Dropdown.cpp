/*
 * Keeps a chosen index and its caption in step, and copies a template into a list of buttons when
 * opened. Each row's button calls Choose with its index, which closes the list and sets the value.
 * Show makes the list and its cover together, and Hide destroys both.
 */
#include "engine/ui/Dropdown.h"

#include "engine/draw/Screen.h"
#include "engine/object/Reflect.h"
#include "engine/scene/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiText.h"

REFLECT(Engine::Dropdown, Engine::Selectable)
    FIELD(Changed)
    FIELD(_options)
    FIELD(_value)
    FIELD(_caption)
    FIELD(_template)
    OPERATION(Show)
    OPERATION(Hide)
    OPERATION(SetValue)
    OPERATION(Choose)
END

namespace Engine {

// Above everything that stays where it is, below nothing but a cut scene's dialogue.
static constexpr int ListOrder = 32000;

// Open rows carry indices into the old options, so the list closes first. The value is clamped to
// the new options without an event.
void Dropdown::SetOptions(std::vector<std::string> options) {
    Hide();
    _options = std::move(options);
    SetValueWithoutEvent(_value);
}

void Dropdown::SetValue(int index) {
    const int before = _value;
    SetValueWithoutEvent(index);
    // Compared after clamping: of three options, 7 means 2, and nothing is heard if 2 was chosen
    // already.
    if (_value != before) Changed.Invoke(_value);
}

void Dropdown::SetValueWithoutEvent(int index) {
    // Without options the value is 0, which is no valid index; ShowCaption checks for that.
    _value = std::clamp(index, 0, std::max(static_cast<int>(_options.size()) - 1, 0));
    ShowCaption();
}

void Dropdown::ShowCaption() {
    if (_caption) _caption->SetText(_options.empty() ? std::string() : _options[static_cast<std::size_t>(_value)]);
}

void Dropdown::Choose(int index) {
    // Closed first, so whoever hears Changed finds no open list.
    Hide();
    SetValue(index);
}

void Dropdown::Show() {
    if (_list || !_template || !CanBeUsed()) return;
    // Checked before anything is copied, so that a failure leaves no half-made list behind.
    const Ref<Object> content = _template->Owner().ChildByName("Content");
    if (!content || !content->ChildByName("Item")) throw InvalidOperationError("the list of " + Owner().Path() + " has no Content/Item");

    _list = Instantiate(_template->Owner(), &Owner());
    _list->SetName("Dropdown List");
    const Ref<Object> rows = _list->ChildByName("Content"), item = rows->ChildByName("Item");
    for (int i = 0; i < static_cast<int>(_options.size()); ++i) {
        const Ref<Object> row = Instantiate(*item, rows);
        row->SetName("Item " + std::to_string(i));
        if (const auto label = row->ChildByName("Item Label")) label->Get<UiText>()->SetText(_options[static_cast<std::size_t>(i)]);
        if (const auto mark = row->ChildByName("Mark")) mark->SetActive(i == _value);
        // Replaces whatever calls the item brought along. Choose is found by name, so it has to
        // stay among the operations above.
        row->GetOrAdd<Button>()->Clicked.Calls = {{Ref<Referable>(this), "Choose", std::to_string(i), {}, {}}};
        row->SetActive(true);
    }
    item->SetActive(false);
    _list->SetActive(true);
    // Unfold measures the list, so its rows must be in place by now.
    const auto cover = Unfold(_list->Get<RectTransform>(), Rectangle());
    cover->Clicked.Add(Bind<&Dropdown::Hide>(this));
    _cover = &cover->Owner();
}

Ref<Button> Dropdown::Unfold(const Ref<RectTransform>& list, const RectTransform& field) {
    // One above the cover, which would otherwise share its order.
    list->Owner().GetOrAdd<Canvas>()->SetSortingOrder(ListOrder + 1);
    Layout::RebuildNow(*list);
    const Rect own = field.WorldBounds();
    const float height = list->WorldBounds().Height, gap = std::abs(list->AnchoredPosition().Y);
    // A field from 100 to 140 with a list 300 high lacks room below, and 440 fits a screen 1080
    // high: it opens upwards. Without room on either side it opens downwards.
    const bool opensUpwards = own.Y - height < 0 && own.Top() + height <= Screen::Size().Y;
    const float edge = opensUpwards ? 1 : 0;
    list->SetAnchors({list->AnchorMin().X, edge}, {list->AnchorMax().X, edge});
    // The pivot is opposite the anchor: opening upwards, the list's lower edge sits a gap above
    // its parent's upper one.
    list->SetPivot({list->Pivot().X, 1 - edge});
    list->SetAnchoredPosition({list->AnchoredPosition().X, opensUpwards ? gap : -gap});

    // Climbs to the topmost canvas, so that the cover fills the screen and not just a nested
    // sheet.
    auto canvas = field.Owner().FindAbove<Canvas>();
    while (canvas && !canvas->IsRoot()) canvas = canvas->Owner().Parent()->FindAbove<Canvas>();
    const Ref<Object> cover = Object::Create("Dropdown Cover", canvas ? Ref<Object>(&canvas->Owner()) : field.Owner().Parent());
    cover->Add<Canvas>()->SetSortingOrder(ListOrder);
    cover->Get<RectTransform>()->Fill();
    cover->Add<Graphic>()->SetAlpha(0);
    return cover->Add<Button>();
}

void Dropdown::Hide() {
    if (_list) _list->Destroy();
    if (_cover) _cover->Destroy();
    _list = _cover = nullptr;
}

void Dropdown::OnPointerClick(const PointerEvent&) {
    if (IsShown()) Hide();
    else Show();
}

void Dropdown::OnBuilt() {
    Selectable::OnBuilt();
    // A loaded value may lie outside the options; it is clamped without an event.
    SetValueWithoutEvent(_value);
}

void Dropdown::OnDisabled() {
    Hide();
    Selectable::OnDisabled();
}

}
