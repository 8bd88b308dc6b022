#pragma once

#include "engine/template/Instantiate.h"
#include "engine/ui/ScrollView.h"
#include "ui/panels/UIBehaviour.h"

namespace ZR_Client::UI {

/// Displays one record.
template <class Record> struct IScrollRectItem {
    virtual ~IScrollRectItem() = default;
    virtual const Record& Data() const = 0;
    virtual void SetData(const Record& data) = 0;
};

/// Displays a list of records in a scroll view, each in its own instance of a template. Not used by any screen yet.
template <std::derived_from<UIBehaviour> View, class Record>
requires std::derived_from<View, IScrollRectItem<Record>>
class ScrollRectCollection {
public:
    BX::Core::ActionNative<View&> EventItemAdded, EventItemRemoved;

    ScrollRectCollection(engine::ScrollView& scrollRect, View& itemPrototype)
        : _scrollRect(scrollRect), _itemPrototype(itemPrototype) {}
    ScrollRectCollection(const ScrollRectCollection&) = delete;
    ~ScrollRectCollection() { Dispose(); }

    const BXList<engine::Handle<View>>& Items() const noexcept { return _activeItems; }
    void Add(const Record& record) {
        View& view = engine::Instantiate(*_itemPrototype, {.Parent = _scrollRect->Content->GetObject()});
        view.Init();
        view.SetData(record);
        _activeItems.Add(view);
        EventItemAdded.SafeInvoke(view);
    }
    template <class Records> void AddRange(const Records& records) {
        for (const Record& record : records) Add(record);
    }
    /// Reuses the existing views for the new records.
    template <class Records> void Repopulate(const Records& records) {
        int32_t used = 0;
        for (const Record& record : records) {
            if (used < _activeItems.Count())
                _activeItems[used]->SetData(record);
            else
                Add(record);
            ++used;
        }
        while (_activeItems.Count() > used) RemoveItem(*_activeItems.Last());
    }
    template <class Match> void Remove(Match match) {
        for (int32_t i = _activeItems.Count(); i-- > 0;)
            if (match(_activeItems[i]->Data())) RemoveItem(*_activeItems[i]);
    }
    template <class Match> bool Exists(Match match) const {
        return _activeItems.Exists([&](const auto& view) { return match(view->Data()); });
    }
    void RemoveItem(View& view) {
        if (!_activeItems.Remove(view)) return;
        EventItemRemoved.SafeInvoke(view);
        view.DeInit();
        view.GetObject().SetParent(nullptr);
        engine::Destroy(view.GetObject());
    }
    /// Removes all views, the last one first.
    void Clear() {
        while (!_activeItems.empty()) RemoveAt(_activeItems.size() - 1);
    }
    /// Removes all views, the first one first.
    void Dispose() {
        while (!_activeItems.empty()) RemoveAt(0);
    }

private:
    /// Also works for a view that was destroyed with its screen.
    void RemoveAt(size_t index) {
        if (const auto view = _activeItems[index])
            RemoveItem(*view);
        else
            _activeItems.RemoveAt(index);
    }

    BXList<engine::Handle<View>> _activeItems;
    engine::Handle<engine::ScrollView> _scrollRect;
    engine::Handle<View> _itemPrototype;
};

}
