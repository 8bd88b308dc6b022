/*
 * Takes a snapshot of what is drawn on the display and looks for faults in its layout. The
 * constructor does all the work: it sorts the canvases by draw order, walks through their layout
 * trees, and collects texts, pictures and buttons with their areas in display pixels. Only then
 * does it check them, because a widget can be covered by one that was collected later. The faults
 * are kept as strings, while the other queries search the collected widgets. These point into the
 * scene, so a finder must be used before the scene changes.
 */
#pragma once

#include "app/utils/SceneBehaviourExtensions.h"
#include "base/Text.h"
#include "engine/device/Screen.h"
#include "engine/physics/Collider2D.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/LayoutTree.h"
#include "engine/ui/Rectangle.h"
#include "engine/ui/ScrollView.h"
#include "screens/shared/stage/Stage.h"
#include "ui/lists/UIScrollableArea.h"
#include "ui/manager/UIManager.h"
#include "ui/measures/Screen.h"
#include "ui/panels/PanelContainer.h"
#include "ui/texts/ZRText.h"
#include "ui/touch/Control.h"
#include "ui/touch/Locks.h"

#include <regex>

/// Checks all visible screens for widgets that players couldn't read or press.
class LayoutFaultFinder {
public:
    using Control = BX::Core::Engine::UILegacy::Control;

    // Canvases are updated first, so that the areas and text layouts match the present state. The
    // widgets must be complete before the first check, since each text is compared with everything
    // drawn after it.
    LayoutFaultFinder() : m_display{{}, GetDisplaySize()} {
        engine::Canvas::UpdateAll();
        for (const CanvasInfo& canvasInfo : FindCanvases()) Collect(canvasInfo);
        for (size_t i = 0; i < m_widgets.size(); ++i) {
            // Buttons on a stage are still checked, unlike the texts there.
            if (m_widgets[i].Text && !IsInStage(*m_widgets[i].Object)) CheckText(m_widgets[i], i);
            if (m_widgets[i].Button) CheckButton(m_widgets[i]);
        }
    }
    /// Returns the paths of the widgets with their faults, such as "SmithPanel/window/title "Smithy" is cut off".
    std::vector<std::string> GetFaults() && { return std::move(m_faults); }
    /// Returns the faults on landscape displays of all shapes, each one only once. `settle` gives the screens time to
    /// adapt to another display.
    static std::vector<std::string> FindOnAllDisplays(const std::function<void()>& settle) {
        // The shapes are 16:9, 4:3 and 21:9.
        return FindOn({{1280, 720}, {800, 600}, {1680, 720}}, settle);
    }
    static std::vector<std::string> FindOn(std::initializer_list<Vector2i> sizes, const std::function<void()>& settle) {
        // emplace keeps the first display for a fault. A title that is cut off at both 800x600 and
        // 1680x720 is reported once, with 800x600. The map also sorts the result by fault. The
        // last resolution stays set afterwards.
        std::map<std::string, std::string> displays; // by fault
        for (const Vector2i size : sizes) {
            BX::Core::Engine::UILegacy::Screen::SetResolution(size.X, size.Y);
            settle();
            // GetFaults returns the strings by value, so the loop doesn't depend on the lifetime
            // of the temporary finder.
            for (const std::string& fault : LayoutFaultFinder().GetFaults())
                displays.emplace(fault, base::Format("{0}x{1}", size.X, size.Y));
        }
        std::vector<std::string> all;
        for (const auto& [fault, display] : displays) all.push_back(fault + ", " + display);
        return all;
    }
    /// True if any part of the screen is visible.
    bool IsShowing(const engine::SceneObject& screen) const {
        // Only clipping counts here. A widget behind a smaller one still counts as showing, but
        // those behind a picture that fills the display were dropped while collecting.
        return std::ranges::any_of(m_widgets, [&](const WidgetInfo& widget) {
            return widget.Object->IsPartOf(screen) && !IsEmpty(GetVisibleArea(widget));
        });
    }
    /// True if the picture is visible anywhere.
    bool IsShowing(const engine::Sprite& picture) const {
        // Compares the address of the sprite, so another sprite with the same pixels doesn't
        // match.
        return std::ranges::any_of(m_widgets, [&](const WidgetInfo& widget) {
            return widget.Picture && widget.Picture->Sprite.Get() == &picture && !IsEmpty(GetVisibleArea(widget));
        });
    }
    /// Returns all visible and enabled buttons by their paths.
    std::map<std::string, const Control*> Buttons() const {
        // If several buttons have the same path, only the first in draw order is kept.
        std::map<std::string, const Control*> buttons;
        for (const WidgetInfo& widget : m_widgets)
            if (widget.Button && !IsEmpty(GetVisibleArea(widget))) buttons.emplace(PathOf(widget), widget.Button);
        return buttons;
    }

private:
    using ScrollArea = BX::Core::Engine::UILegacy::UIScrollableArea;
    using Rect = engine::Rect;
    /// A text, picture or button. Areas are in pixels of the display.
    struct WidgetInfo {
        // The pointers don't own anything. Children inherit the area, clipping, scale and opacity,
        // but not the text, picture or button.
        const engine::SceneObject* Object;
        const engine::Label* Text = nullptr;
        const engine::Image* Picture = nullptr;
        const LayoutFaultFinder::Control* Button = nullptr;
        Rect Area;
        Rect ClipArea; // a mask hides everything outside
        // True inside the mask of a scroll view or scroll area, where the player can bring hidden
        // parts into view.
        bool IsScrolled = false;
        float Scale = 1; // pixels per unit of the canvas
        float Opacity = 1;
    };
    struct CanvasInfo {
        // Compared from left to right: camera depth, sorting layer, sorting order, and the
        // negative distance. At distances of 5 and 10, -10 is less than -5, so the farther canvas
        // comes first.
        std::tuple<float, int32_t, int32_t, float> DrawOrder; // canvases with higher values are drawn later
        const engine::Canvas* Canvas;
        engine::Handle<engine::Camera> Camera;
    };

    static constexpr float MinLetterSize = 9; // in pixels
    // Absorbs rounding when edges are compared, and is also the size below which an area counts as
    // empty. It is in pixels, except in IsOverflowing, which compares canvas units.
    static constexpr float Tolerance = 1.5f;

    /// Returns the path of a widget, starting with its screen.
    static std::string PathOf(const WidgetInfo& widget) {
        std::string path = widget.Object->Name();
        // Stops below the panel container, so that its name and those above it aren't part of the
        // path.
        for (auto above = widget.Object->Parent(); above && !above->Get<PanelContainer>(); above = above->Parent())
            path = above->Name() + "/" + path;
        return base::Replace(path, "(Clone)", "");
    }
    void AddFault(const WidgetInfo& widget, const std::string& what) {
        m_faults.push_back(PathOf(widget) + (widget.Text ? " \"" + widget.Text->Text() + "\" " : " ") + what);
    }

    // ---- Widgets

    static Vector2f GetDisplaySize() {
        const Vector2i size = engine::Screen::Current().Size();
        return {float(size.X), float(size.Y)};
    }
    static std::vector<CanvasInfo> FindCanvases() {
        std::vector<CanvasInfo> canvases;
        for (const engine::Canvas* canvas : engine::Canvas::All()) {
            const auto stage = canvas->GetObject().GetInParents<Stage>(engine::Inactive::Included);
            // A canvas on a stage is seen through the camera of the stage, not through its own.
            const auto camera = stage ? stage->Camera() : canvas->ViewCamera();
            if (!canvas->IsDrawnSeparately() || !camera || !camera->IsActiveAndEnabled()) continue;
            const float distance = camera->WorldToViewport(canvas->GetObject().Position()).Z;
            canvases.push_back(
                {{camera->Depth, canvas->SortingLayerNumber(), canvas->SortingOrder, -distance}, canvas, camera});
        }
        // The order of m_widgets follows from this one, and the checks for covered widgets depend
        // on it.
        std::ranges::sort(canvases, {}, &CanvasInfo::DrawOrder);
        return canvases;
    }

    void Collect(const CanvasInfo& canvasInfo) {
        const auto canvas = canvasInfo.Canvas->GetObject().Get<engine::Rectangle>();
        if (!canvas) return;
        const auto& nodes = canvas->Tree().Nodes();
        // The canvas needn't be the first node of its tree, so the walk starts at its own node.
        const auto start = std::ranges::find(nodes, &canvasInfo.Canvas->GetObject(), &engine::LayoutTree::Node::Object);
        // Starting with the display as the clip area makes everything beyond its edges count as
        // hidden.
        Collect(canvasInfo, nodes, int32_t(start - nodes.begin()), {.ClipArea = m_display});
    }
    /// `above` has the values that the node inherits from its parents.
    void Collect(const CanvasInfo& canvasInfo, const std::vector<engine::LayoutTree::Node>& nodes, int32_t index,
                 WidgetInfo above) {
        const auto& node = nodes[index];
        // A nested canvas that sorts itself is skipped with its children, because its place in the
        // draw order differs from that of its surroundings. Other nested canvases are collected as
        // part of this one.
        if (!node.IsShown || (node.Canvas && node.Canvas != canvasInfo.Canvas && node.Canvas->SortsItself)) return;
        WidgetInfo widget = above;
        widget.Object = node.Object;
        // Opacities multiply on the way down: a group of 0.5 inside another of 0.5 gives 0.25, or
        // 0.5 if it ignores its parents.
        if (node.Group) widget.Opacity = node.Group->Opacity * (node.Group->IgnoresParents ? 1 : above.Opacity);
        if (widget.Opacity < 0.05f) return;
        widget.Area = OnDisplay(canvasInfo, *node.Object, node.Rectangle->Area());
        // A rectangle 400 units wide that takes 200 pixels has a scale of 0.5. The lower limit
        // prevents a division by zero for rectangles without a width.
        widget.Scale = widget.Area.Size().X / std::max(node.Rectangle->Area().Size().X, 0.01f);
        if (node.Mask) {
            // A mask can only shrink the area that it inherits, and it clips its own widget too.
            widget.ClipArea = Intersection(widget.ClipArea, widget.Area);
            widget.IsScrolled =
                above.IsScrolled || node.Object->GetInParents<engine::ScrollView>() || node.Object->Get<ScrollArea>();
        }
        above = widget;
        // AddWidget changes its own copy. The color of a widget therefore doesn't fade its
        // children, and the smaller area of a text doesn't reach them.
        AddWidget(canvasInfo, node, widget);
        // A node is followed by its descendants, and End is the index after the last of them. If
        // node 1 ends at 3, node 2 is inside it, and its next sibling is node 3.
        for (int32_t child = index + 1; child < node.End; child = nodes[child].End)
            Collect(canvasInfo, nodes, child, above);
    }
    void AddWidget(const CanvasInfo& canvasInfo, const engine::LayoutTree::Node& node, WidgetInfo widget) {
        if (const auto control = node.Object->Get<Control>(); control && IsButton(*control)) widget.Button = &*control;
        // A node without anything to draw gets an opacity of 0. It can still be a button, since
        // that was decided before.
        widget.Opacity *= node.Widget ? node.Widget->Color.Opacity * node.Widget->StateColor.Opacity : 0;
        if (widget.Opacity > 0.05f) {
            widget.Picture = dynamic_cast<const engine::Image*>(node.Widget);
            widget.Text = dynamic_cast<const engine::Label*>(node.Widget);
        }
        // GetTextArea needs at least one line, so empty texts are dropped before it is called.
        if (widget.Text && widget.Text->Text().empty()) widget.Text = nullptr;
        if (widget.Text)
            widget.Area = OnDisplay(canvasInfo, *node.Object, GetTextArea(*widget.Text, node.Rectangle->Area()));
        // Everything behind a picture or dark overlay that fills the display is ignored.
        if (widget.Picture && widget.Opacity > 0.4f && Covers(widget.Area, m_display)) m_widgets.clear();
        // Comes after the clearing, so a picture that fills the display stays in the list as the
        // new background. A node that is both a picture and a button makes a single entry.
        if (widget.Text || widget.Picture || widget.Button) m_widgets.push_back(widget);
    }
    /// Returns false for controls without events, which only block touches to what is behind them.
    static bool IsButton(Control& control) {
        return control.IsActiveAndEnabled() && control.Interactable && IsTouchable(control.GetObject()) &&
               !control.GetObject().Get<ScrollArea>() && // scroll areas are dragged, not pressed
               (control.EventClick || control.EventDown || control.MessageClick().m_targetObject);
    }

    // ---- Areas

    static Rect OnDisplay(const CanvasInfo& canvasInfo, const engine::SceneObject& object, const Rect& area) {
        // Goes through world space, so it also works for canvases that the camera sees in
        // perspective. Only two opposite corners are converted, which describes the area exactly
        // only if it is upright.
        const auto toDisplay = [&](Vector2f point) {
            const Vector3f pixel = canvasInfo.Camera->WorldToScreen(object.PointToWorld({point.X, point.Y, 0}));
            return Vector2f{pixel.X, pixel.Y};
        };
        return {toDisplay(area.Min), toDisplay(area.Max)};
    }
    /// Returns the area of the text, without the space above and below its letters.
    static Rect GetTextArea(const engine::Label& text, const Rect& area) {
        constexpr float AirAbove = 0.25f, AirBelow = 0.2f; // as fractions of the line height
        const auto lines = text.Layout().Lines();
        // The limits are reversed, so that the first line replaces both of them.
        float left = std::numeric_limits<float>::max(), right = std::numeric_limits<float>::lowest();
        for (const auto& line : lines) {
            left = std::min(left, line.Left);
            right = std::max(right, line.Left + line.Width);
        }
        const auto &first = lines.front(), &last = lines.back();
        // Y points up, and Top is the offset of a line from the upper edge. With Max.Y = 100, a
        // line height of 40, and Tops of 0 and -40, the letters reach from 28 to 90.
        return {{area.Min.X + left, area.Max.Y + last.Top - last.Height * (1 - AirBelow)},
                {area.Min.X + right, area.Max.Y + first.Top - first.Height * AirAbove}};
    }
    // Areas that don't touch give a negative size, which IsEmpty accepts: 0 to 10 and 20 to 30
    // give 20 to 10.
    static Rect Intersection(const Rect& a, const Rect& b) {
        return {{std::max(a.Min.X, b.Min.X), std::max(a.Min.Y, b.Min.Y)},
                {std::min(a.Max.X, b.Max.X), std::min(a.Max.Y, b.Max.Y)}};
    }
    static bool IsEmpty(const Rect& area) { return area.Size().X < Tolerance || area.Size().Y < Tolerance; }
    static bool Covers(const Rect& outer, const Rect& inner) {
        return outer.Min.X <= inner.Min.X + Tolerance && outer.Min.Y <= inner.Min.Y + Tolerance &&
               outer.Max.X >= inner.Max.X - Tolerance && outer.Max.Y >= inner.Max.Y - Tolerance;
    }
    static Rect GetVisibleArea(const WidgetInfo& widget) { return Intersection(widget.Area, widget.ClipArea); }

    // ---- Texts

    /// Texts on a stage aren't checked: they may be tilted, but areas are always upright.
    static bool IsInStage(const engine::SceneObject& object) {
        return bool(object.GetInParents<Stage>(engine::Inactive::Included));
    }
    void CheckText(const WidgetInfo& widget, size_t index) {
        const engine::Label& label = *widget.Text;
        // A text that doesn't exist in this language is shown as ">its_key<".
        static const std::regex missing(">\\w+<"), unfilled("\\{\\d+\\}");
        // Tags would look like missing texts: "<b>Word</b>" contains ">Word<".
        const std::string plain = label.Style().HasTags ? ZRText::RemoveTags(label.Text()) : label.Text();
        if (std::regex_search(plain, missing)) AddFault(widget, "is missing in this language");
        if (std::regex_search(plain, unfilled)) AddFault(widget, "has an unfilled placeholder");
        // The two checks above also apply to hidden texts, since they are about the content. The
        // ones below need a visible area.
        if (IsEmpty(GetVisibleArea(widget))) return;
        if (IsCut(label)) AddFault(widget, "is cut off");
        if (!widget.IsScrolled && !Covers(widget.ClipArea, widget.Area))
            AddFault(widget, "is partly outside of the visible area");
        if (IsOverflowing(label)) AddFault(widget, "is larger than its rectangle");
        // The letter size is in canvas units. Size 18 at a scale of 0.5 is 9 pixels and passes,
        // but at 0.45 it is 8.1 and is reported.
        if (GetLetterSize(label) * widget.Scale < MinLetterSize) AddFault(widget, "has letters that are too small");
        for (size_t later = index + 1; later < m_widgets.size(); ++later) CheckCover(widget, m_widgets[later]);
    }
    /// Fitted texts are cut off when they are laid out, and others by ZRText.
    static bool IsCut(const engine::Label& label) {
        if (!label.Style().IsFitted) return label.Text().ends_with(ZRText::TripleDots);
        if (label.Layout().Glyphs().empty()) return false;
        // Lays out the text again without the limits of its rectangle. If the label shows another
        // number of glyphs, or ends with a different one, something was left out.
        const engine::TextLayout whole(label.Text(), label.Style());
        const auto allGlyphs = whole.Glyphs(), shownGlyphs = label.Layout().Glyphs();
        return !allGlyphs.empty() &&
               (allGlyphs.size() != shownGlyphs.size() || allGlyphs.back().Number != shownGlyphs.back().Number);
    }
    static bool IsOverflowing(const engine::Label& label) {
        const Vector2f space = label.GetObject().Get<engine::Rectangle>()->Size(), size = label.Layout().Size();
        // The height only matters for several lines. A single line may be higher than its
        // rectangle.
        return size.X > space.X + Tolerance || (label.Layout().Lines().size() > 1 && size.Y > space.Y + Tolerance);
    }
    static float GetLetterSize(const engine::Label& label) {
        // Fitting can shrink glyphs below the size of the style, so the smallest one counts.
        // Without glyphs, the size of the style is used.
        float smallest = label.Style().Size;
        for (const auto& glyph : label.Layout().Glyphs()) smallest = std::min(smallest, glyph.Size);
        return smallest;
    }
    void CheckCover(const WidgetInfo& text, const WidgetInfo& later) {
        const Rect overlap = Intersection(GetVisibleArea(text), GetVisibleArea(later));
        if (IsEmpty(overlap) || (text.IsScrolled && !later.IsScrolled)) return; // scrolling can uncover it
        // Any visible overlap with a later text is a fault, whereas a picture must be opaque in
        // the middle of the overlap.
        if (later.Text) return AddFault(text, "is covered by the text \"" + later.Text->Text() + "\"");
        if (later.Picture && IsOpaque(later, overlap.PointAt(0.5f, 0.5f)))
            AddFault(text, "is covered by the picture " + later.Object->Name());
    }

    // ---- Pictures

    /// Returns the column of the sprite that is drawn at `fraction` of the picture's width. Rows work in the same way.
    /// Both widths are in pixels of the sprite. Only the part between the borders `lower` and `upper` is stretched.
    static int32_t SourcePixelAt(float fraction, float pictureWidth, int32_t spriteWidth, int32_t lower,
                                 int32_t upper) {
        const float position = fraction * pictureWidth;
        // Without borders, or if the picture has no room between them, the whole sprite is
        // stretched evenly. The clamp is for a fraction of 1, which would give the column after
        // the last.
        if (lower + upper == 0 || pictureWidth <= lower + upper)
            return std::clamp(int32_t(fraction * spriteWidth), 0, spriteWidth - 1);
        if (position < lower) return int32_t(position);
        if (position > pictureWidth - upper)
            return std::clamp(int32_t(spriteWidth - (pictureWidth - position)), 0, spriteWidth - 1);
        // With a sprite 30 wide, borders of 10 and a picture 100 wide, the fraction 0.05 gives
        // column 5, 0.5 gives 10 + 4 = 14, and 0.95 gives 25.
        return lower + int32_t((position - lower) / (pictureWidth - lower - upper) * (spriteWidth - lower - upper - 1));
    }
    static bool IsOpaque(const WidgetInfo& widget, Vector2f point) {
        constexpr float MinOpacity = 0.5f;
        const auto& sprite = widget.Picture->Sprite;
        if (widget.Opacity < MinOpacity || widget.Picture->Fill <= 0) return false;
        // Without a texture, the picture is treated as a plain rectangle of its color.
        if (!sprite || !sprite->Texture) return true;
        Rect area = widget.Area;
        // Display pixels per pixel of the sprite. PixelsPerUnit refers to scene units, which are 100 canvas units.
        const float perPixel = widget.Scale * 100 / sprite->PixelsPerUnit;
        if (widget.Picture->KeepsAspect) {
            // The smaller factor makes the sprite fit in both directions. A 100x50 sprite in a
            // 200x200 area is drawn at 200x100 in the middle, and points above or below it aren't
            // opaque.
            const float scale = std::min(area.Size().X / float(sprite->Size.X), area.Size().Y / float(sprite->Size.Y));
            const Vector2f middle = area.PointAt(0.5f, 0.5f);
            const Vector2f half{float(sprite->Size.X) * scale / 2, float(sprite->Size.Y) * scale / 2};
            area = {{middle.X - half.X, middle.Y - half.Y}, {middle.X + half.X, middle.Y + half.Y}};
        }
        if (!area.Contains(point)) return false;
        const Vector2f size = area.Size(), fraction{(point.X - area.Min.X) / size.X, (point.Y - area.Min.Y) / size.Y};
        const int32_t x =
            SourcePixelAt(fraction.X, size.X / perPixel, sprite->Size.X, sprite->LowerBorder.X, sprite->UpperBorder.X);
        const int32_t y =
            SourcePixelAt(fraction.Y, size.Y / perPixel, sprite->Size.Y, sprite->LowerBorder.Y, sprite->UpperBorder.Y);
        const engine::Picture& picture = sprite->Texture->Picture();
        // The sprite may be only a part of the texture, starting at Corner. In a picture 256 wide,
        // the corner (10, 20) with x = 3 and y = 2 gives 22 * 256 + 13 = 5645.
        const size_t pixel = size_t(sprite->Corner.Y + y) * picture.Size.X + sprite->Corner.X + x;
        // A picture without pixel data at this index counts as transparent. The opacities
        // multiply: 0.8 with a pixel of 128 gives about 0.4, which isn't opaque.
        return pixel < picture.Pixels.size() &&
               widget.Opacity * float(picture.Pixels[pixel].Opacity) / 255 >= MinOpacity;
    }

    // ---- Buttons

    void CheckButton(const WidgetInfo& widget) {
        const Rect visibleArea = GetVisibleArea(widget);
        if (IsEmpty(visibleArea)) return;
        if (!widget.IsScrolled && !Covers(widget.ClipArea, widget.Area))
            AddFault(widget, "is partly outside of the visible area");
        const bool isForFingers = bool(widget.Object->Get<engine::Collider2D>()); // others are only for gamepads
        // The second point is near a corner, so a button whose middle is taken by another control
        // still passes if a finger can reach it there.
        if (isForFingers && !IsReachedAt(widget, visibleArea.PointAt(0.5f, 0.5f)) &&
            !IsReachedAt(widget, visibleArea.PointAt(0.15f, 0.15f)))
            AddFault(widget, "can't be touched");
        // Texts drawn before the button are included, because they still collide with it on the
        // display.
        for (size_t other = 0; other < m_widgets.size(); ++other)
            if (m_widgets[other].Text && IsPartlyCoveredBy(m_widgets[other], visibleArea) &&
                !HasOwnBackground(m_widgets[other], other, widget))
                AddFault(widget, "is partly covered by the text \"" + m_widgets[other].Text->Text() + "\"");
    }
    static bool IsPartlyCoveredBy(const WidgetInfo& text, const Rect& button) {
        const Rect letters = GetVisibleArea(text);
        // Letters completely inside the button are taken for its caption, and a button completely
        // inside the letters isn't reported either.
        return !IsEmpty(Intersection(letters, button)) && !Covers(button, letters) && !Covers(letters, button);
    }
    /// True if the text has a background of its own, such as a badge, and not only that of the button.
    bool HasOwnBackground(const WidgetInfo& text, size_t index, const WidgetInfo& button) const {
        const Vector2f middle = GetVisibleArea(text).PointAt(0.5f, 0.5f);
        // Goes back from the text to the nearest opaque picture behind its middle. A 30x30 badge
        // on a 200x60 button is a background of its own, but the picture of the button itself
        // covers the button and isn't.
        while (index-- > 0)
            if (m_widgets[index].Picture && IsOpaque(m_widgets[index], middle))
                return !Covers(GetVisibleArea(m_widgets[index]), GetVisibleArea(button));
        return false;
    }
    /// True if a finger can reach the button, or if an overlay must be touched first.
    bool IsReachedAt(const WidgetInfo& button, Vector2f point) const {
        for (const auto& clicker : UIManager::Instance().ControlInput().Clickers())
            for (const auto& hit : clicker->GetAllControls({point.X, point.Y, 0})) {
                if (!hit.Control->Interactable) continue;
                const auto found = std::ranges::find(m_widgets, hit.Control.Get(), &WidgetInfo::Button);
                // The first interactable control at the point decides, and later hits and clickers
                // aren't asked. A button that fills the display counts as an overlay that the
                // player closes first.
                return hit.Control.Get() == button.Button ||
                       (found != m_widgets.end() && Covers(found->Area, m_display));
            }
        return false;
    }

    // Set before the constructor's body runs, which uses it as the first clip area.
    const Rect m_display;
    std::vector<WidgetInfo> m_widgets; // in draw order
    std::vector<std::string> m_faults;
};
