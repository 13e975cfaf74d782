/*
 * Declares the row that ActionConsole lists, which holds its own children as rows of the same
 * type. Whether it acts or unfolds is decided by ChildEntries at each click, so a row can change
 * its role while it lives.
 */
#pragma once
#include "engine/object/Callback.h"
#include "engine/object/Component.h"
#include "engine/object/Vector.h"
#include "engine/scene/Template.h"

#include <string>
#include <vector>

namespace Engine {
class Image;
class LayoutElement;
class UiText;
}

namespace UI::Cheats {

// A row of the action console: an action, or a category that unfolds.
class ActionEntry : public Engine::Component {
public:
    std::string Identifier;
    // Runs on a click only while ChildEntries is empty.
    Engine::Callback<void()> Action;
    // Sorted by Identifier, which is unique among them, as long as they are added through
    // AddChildAction.
    std::vector<Engine::Ref<ActionEntry>> ChildEntries;
    // The shade before rows alternate; a child's is darkened once when it is added.
    Engine::Color BaseColor{0.3207547f, 0.3207547f, 0.3207547f, 1};

    // Call it before clicks, folding or adding children: these use what it stores.
    void SetAction(const std::string& identifier, Engine::Callback<void()> action, const Engine::Asset<Engine::Template>& prototype,
        Engine::Callback<void()> expandCollapseCallback);
    void AddChildAction(const std::string& identifier, Engine::Callback<void()> action);
    void RemoveChildAction(const std::string& identifier);
    void OnClick();
    void Toggle();
    void Expand();
    void Collapse();
    void SetColorPercent(float factor);
    void UpdateArrowVisibility();

    // Every second row is darker.
    static void SetColors(const std::vector<Engine::Ref<ActionEntry>>& entries);

protected:
    void OnStarted() override;

private:
    void LoadChildSettings();
    void SortByName();

    Engine::Ref<Engine::Object> _collapsedArrow, _expandedArrow;
    Engine::Ref<Engine::Image> _image;
    Engine::Ref<Engine::UiText> _text;
    Engine::Ref<Engine::LayoutElement> _layoutElement;
    Engine::Ref<Engine::Object> _childrenEntriesParent;
    float _editorHeight = 40, _deviceHeight = 80;
    // Children are made from this, and get it in turn for their own.
    Engine::Asset<Engine::Template> _prototype;
    bool _isExpanded = false;
    // Called after each change of the fold, with the children already shown or hidden.
    Engine::Callback<void()> _expandCollapseCallback;

    REFLECTED
};

}
