#pragma once

#include "client/village/AtHome.h"
#include "client/village/Errands.h"
#include "ui/context/ContextMenu.h"
#include "ui/lists/UIScrollableArea.h"
#include "ui/touch/Control.h"

/// Presses random widgets with fingers and mouse, also while screens open and close. SEED in the environment changes
/// the random numbers.
struct QuickHands : AtHome {
    using Control = BX::Core::Engine::UILegacy::Control;
    using AtHome::AtHome;

    void Frames(int count) {
        while (count-- > 0) Step(1.0 / 60);
    }
    int OneOf(int count) { return int(m_random() % uint32_t(count)); }
    template <class T> const T& Any(const std::vector<T>& things) { return things[OneOf(int(things.size()))]; }

    // ---- What the player sees

    struct Thing {
        std::string Path; ///< "/left/SmithEquipment/content/ready/list/content/item"
        Vector2f Place;
    };
    static void AddThings(std::vector<Thing>& things, const Panel& screen) {
        for (const auto& control : screen.GetObject().GetAllBelow<Control>()) {
            const Vector2f place = PlaceOf(*control, screen);
            if (!IsReached(*control, place)) continue;
            std::string path;
            for (const auto* part = &control->GetObject(); part && part != &screen.GetObject();
                 part = part->Parent().Get())
                path = "/" + base::Replace(part->Name(), "(Clone)", "") + path;
            things.push_back({path, place});
        }
    }
    /// On the screen in front, and in the header above it.
    static std::vector<Thing> Things() {
        std::vector<Thing> things;
        if (Front()) AddThings(things, *Front());
        const auto header = UIManager::VillageHeader.Instance();
        if (header && header->CurrentPanel()) AddThings(things, *header->CurrentPanel());
        return things;
    }
    static Vector2f PlaceOf(const engine::Component& widget, const Panel& screen) {
        const Vector3f at = screen.Camera()->WorldToScreen(widget.GetObject().Position());
        return {at.X, at.Y};
    }
    static bool IsReached(const Control& button, Vector2f place) {
        if (button.GetObject().Get<ZR_Client::UI::ContextMenu::ContextButton>()) return true; // handles its own input
        for (const auto& clicker : UIManager::Instance().ControlInput().Clickers())
            for (const auto& hit : clicker->GetAllControls({place.X, place.Y, 0}))
                if (hit.Control->Interactable) return hit.Control.Get() == &button;
        return false;
    }
    std::optional<Vector2f> Find(std::string_view name) {
        if (name == "yes") {
            const auto* const board = dynamic_cast<const ZRMessageBoardPanel*>(Front());
            if (IsThrifty && Seen().starts_with("NotEnough")) return {};
            return board && !board->Buttons().empty() ? std::optional(PlaceOf(*board->Buttons()[0], *board))
                                                      : std::nullopt;
        }
        std::vector<Thing> things = Things();
        std::erase_if(things, [&](const Thing& thing) { return !thing.Path.ends_with("/" + std::string(name)); });
        return things.empty() ? std::nullopt : std::optional(Any(things).Place);
    }

    // ---- What the player presses

    bool IsThrifty = false;        ///< never exchanges gold for missing resources
    std::set<std::string> Pressed; ///< by PressNew

    void PressEscape() {
        for (const bool isDown : {true, false}) {
            engine::Input::Current().Report(engine::KeyChange{engine::Key::Escape, isDown});
            Frames(2);
        }
    }
    /// Escape leads back to the village from anywhere.
    void GoHome() {
        for (int steps = 0; steps < 30; ++steps) {
            Settle();
            if (Seen() == "MainVillagePanel") return;
            Seen() == "BattlePassChoiceReward" ? Press() : PressEscape(); // who looks at that has to choose
        }
        throw base::Exception("There is no way back from " + Seen());
    }
    void PressAt(Vector2f place, bool byMouse) {
        // Or the player would lose their village.
        if (const auto board = Seen(); board == "DeleteAccount" || board == "ChangeAccount") return PressEscape();
        engine::Input& input = engine::Input::Current();
        const int finger = 1 + OneOf(3);
        if (byMouse) input.Report(engine::MouseMove{place});
        for (const bool isDown : {true, false}) {
            if (byMouse)
                input.Report(engine::MouseClick{engine::MouseButton::Left, isDown});
            else if (isDown)
                input.Report(engine::FingerDown{finger, place});
            else
                input.Report(engine::FingerUp{finger});
            Frames(1 + OneOf(2));
        }
    }
    void Drag(Vector2f from, Vector2f to) {
        engine::Input& input = engine::Input::Current();
        input.Report(engine::FingerDown{1, from});
        for (int step = 1; step <= 10; ++step) {
            Frames(1);
            const float share = float(step) / 10;
            input.Report(engine::FingerMove{1, {std::lerp(from.X, to.X, share), std::lerp(from.Y, to.Y, share)}});
        }
        Frames(2);
        input.Report(engine::FingerUp{1});
        Frames(3);
    }
    Vector2f AnyPlace() {
        std::vector<Thing> things;
        if (Front()) AddThings(things, *Front());
        const auto header = UIManager::VillageHeader.Instance();
        if (header && header->CurrentPanel() && (things.empty() || OneOf(4) == 0))
            AddThings(things, *header->CurrentPanel());
        if (things.empty() || OneOf(6) == 0) return {float(OneOf(Window.X)), float(OneOf(Window.Y))};
        return Any(things).Place;
    }
    /// Presses something on this page that hasn't been pressed yet, and returns false if there is nothing left.
    /// Questions are answered each time, mostly with yes.
    bool PressNew() {
        if (dynamic_cast<const ZRMessageBoardPanel*>(Front())) {
            const auto yes = OneOf(4) ? Find("yes") : std::nullopt;
            PressAt(yes ? *yes : AnyPlace(), OneOf(3) == 0);
            Frames(OneOf(20));
            return true;
        }
        std::vector<Thing> things = Things();
        // The header is the same on all pages, except for the next level of the page's building.
        const auto nameOf = [page = Seen()](const Thing& thing) {
            const bool isEverywhere =
                thing.Path.starts_with("/canvas/header/") && thing.Path.find("/upgrade/") == thing.Path.npos;
            return isEverywhere ? thing.Path : page + thing.Path;
        };
        std::erase_if(things, [&](const Thing& thing) { return Pressed.contains(nameOf(thing)); });
        if (things.empty()) return false;
        const Thing& thing = Any(things);
        Pressed.insert(nameOf(thing));
        PressAt(thing.Place, OneOf(3) == 0);
        Frames(OneOf(20));
        return true;
    }
    /// Presses once, or several times in a row.
    void Press() {
        const bool byMouse = OneOf(3) == 0;
        const Vector2f place = AnyPlace();
        PressAt(place, byMouse);
        while (OneOf(2)) {
            Frames(1 + OneOf(15));
            PressAt(OneOf(3) ? place : AnyPlace(), byMouse);
        }
        Frames(OneOf(20));
    }

    // ---- What the player wants to do

    void Run(const Errand& errand) {
        errand.Go();
        std::string_view before;
        for (const std::string_view step : base::Split(errand.Presses, " ")) {
            const size_t drag = step.find('>');
            const auto place = LookFor(step.substr(0, drag), std::exchange(before, step));
            if (!place) continue; // not needed, or not available today
            if (drag != step.npos) {
                if (const auto target = Find(step.substr(drag + 1))) Drag(*place, *target);
                continue;
            }
            const bool byMouse = OneOf(3) == 0;
            PressAt(*place, byMouse);
            if (OneOf(4) == 0) {
                Frames(1 + OneOf(15));
                PressAt(*place, byMouse);
            }
            Frames(OneOf(20));
            if (step == "yes") Insist();
        }
    }

private:
    /// Looks for a widget to press, scrolling lists if necessary. If it doesn't appear, presses the widget `before` it
    /// again.
    std::optional<Vector2f> LookFor(std::string_view name, std::string_view before) {
        for (int patience = 200; patience > 0; Frames(1)) {
            if (UIManager::IsUIBlock()) continue;
            if (const auto place = Find(name)) return place;
            if (--patience % 50 != 0 || !Front()) continue;
            const auto again = patience % 100 == 0 && before != "yes" ? Find(before) : std::nullopt;
            again ? PressAt(*again, false) : ScrollLists();
        }
        return {};
    }
    void ScrollLists() {
        std::vector<Vector2f> places;
        for (const auto& list : Front()->GetObject().GetAllBelow<UIScrollableArea>())
            places.push_back(PlaceOf(*list, *Front()));
        for (const Vector2f place : places) Drag(place, {place.X, place.Y + 40});
    }
    /// A board that is still opening ignores the key.
    void Insist() {
        for (int tries = 0; tries < 5; ++tries) {
            Frames(30);
            if (UIManager::IsUIBlock()) continue;
            const auto place = Find("yes");
            if (!place) return;
            PressAt(*place, false);
        }
    }

    std::minstd_rand m_random{uint32_t(Wish("SEED", 1))};
};
