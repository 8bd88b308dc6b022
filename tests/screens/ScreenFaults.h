/*
 * Takes a snapshot of the widgets that are drawn at the moment and looks for texts and buttons
 * with problems. The constructor does the work: it ranks the canvases, walks their layout trees
 * from back to front, gathers the widgets as pieces and then tests texts and buttons against them.
 * A piece's place in the list stands for its depth, so whatever covers a text is searched among
 * later pieces and its background among earlier ones. Pieces point into the scene, so query an
 * instance before the screens change and build a new one afterwards.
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
class ScreenFaults {
public:
    using Control = BX::Core::Engine::UILegacy::Control;

    ScreenFaults() : m_display{{}, SizeOfDisplay()} {
        engine::Canvas::UpdateAll();
        // Collecting must end before the checks start, because a text is compared with pieces of
        // later levels, and a dark overlay can still remove earlier pieces.
        for (const Level& level : Levels()) Collect(level);
        for (size_t i = 0; i < m_pieces.size(); ++i) {
            if (m_pieces[i].Text && !IsOnStage(*m_pieces[i].Object)) CheckText(m_pieces[i], i);
            if (m_pieces[i].Button) CheckButton(m_pieces[i]);
        }
    }
    /// Returns the paths of the widgets with their faults, such as "SmithPanel/window/title "Battle pass" is cut".
    std::vector<std::string> Found() && { return std::move(m_found); }
    /// Returns the faults on displays of all shapes, each one only once. `settle` gives the screens time to adapt to
    /// another display.
    static std::vector<std::string> FindOnAllDisplays(const std::function<void()>& settle) {
        // The width is about 1.78, 1.33 and 2.33 times the height.
        return FindOn({{1280, 720}, {800, 600}, {1680, 720}}, settle);
    }
    // The last size stays set after the return.
    static std::vector<std::string> FindOn(std::initializer_list<Vector2i> sizes, const std::function<void()>& settle) {
        std::map<std::string, std::string> displays; // by fault
        for (const Vector2i size : sizes) {
            BX::Core::Engine::UILegacy::Screen::SetResolution(size.X, size.Y);
            settle();
            // Found() returns the list by value, so it outlives the temporary ScreenFaults.
            for (const std::string& fault : ScreenFaults().Found())
                displays.emplace(fault, base::Format("{0}x{1}", size.X, size.Y));
        }
        std::vector<std::string> all;
        for (const auto& [fault, display] : displays) all.push_back(fault + ", " + display);
        return all;
    }
    /// True if any part of the screen is visible.
    bool Shows(const engine::SceneObject& screen) const {
        // Masks, the edges of the display and overlays that clear the list hide a piece here. A
        // smaller picture on top of it doesn't.
        return std::ranges::any_of(
            m_pieces, [&](const Piece& piece) { return piece.Object->IsBelow(screen) && !IsEmpty(Seen(piece)); });
    }
    /// True if the picture is visible anywhere.
    bool Shows(const engine::Sprite& picture) const {
        // Compares addresses, so another sprite with the same look doesn't count.
        return std::ranges::any_of(m_pieces, [&](const Piece& piece) {
            return piece.Picture && piece.Picture->Sprite.Get() == &picture && !IsEmpty(Seen(piece));
        });
    }
    /// Returns all visible and enabled buttons by their paths.
    std::map<std::string, const Control*> Buttons() const {
        // If two buttons have the same path, the one that is drawn first stays.
        std::map<std::string, const Control*> buttons;
        for (const Piece& piece : m_pieces)
            if (piece.Button && !IsEmpty(Seen(piece))) buttons.emplace(PathOf(piece), piece.Button);
        return buttons;
    }

private:
    using ScrollArea = BX::Core::Engine::UILegacy::UIScrollableArea;
    using Rect = engine::Rect;
    /// A text, picture or button. Areas are in pixels of the display.
    struct Piece {
        // This and the pointers below are borrowed from the scene.
        const engine::SceneObject* Object;
        const engine::Label* Text = nullptr;
        const engine::Image* Picture = nullptr;
        // Sits on the same object as the text or picture, so one piece can be both a picture and a
        // button.
        const ScreenFaults::Control* Button = nullptr;
        Rect Area;
        Rect Window; // a mask hides everything outside
        // Such a piece may stick out of its window, because players can scroll to the rest.
        bool IsScrolled = false;
        float Scale = 1; // pixels per unit of the canvas
        float Opacity = 1;
    };
    struct Level {
        // Compared from left to right: the camera's depth decides first and the distance last. The
        // distance is negated so that nearer canvases come later: 5 and 10 become -5 and -10.
        std::tuple<float, int32_t, int32_t, float> Rank; // the draw order: later widgets have higher values
        const engine::Canvas* Canvas;
        engine::Handle<engine::Camera> Camera;
    };

    static constexpr float SmallestLetters = 9; // in pixels
    // Also the size below which an area counts as empty.
    static constexpr float Tolerance = 1.5f;

    /// Returns the path of a widget, starting with its screen.
    static std::string PathOf(const Piece& piece) {
        // Climbs until the parent is a PanelContainer, which isn't part of the path, or until
        // there is no parent left.
        std::string path = piece.Object->Name();
        for (auto above = piece.Object->Parent(); above && !above->Get<PanelContainer>(); above = above->Parent())
            path = above->Name() + "/" + path;
        return base::Replace(path, "(Clone)", "");
    }
    void Add(const Piece& piece, const std::string& what) {
        m_found.push_back(PathOf(piece) + (piece.Text ? " \"" + piece.Text->Text() + "\" " : " ") + what);
    }

    // ---- Widgets

    static Vector2f SizeOfDisplay() {
        const Vector2i size = engine::Screen::Current().Size();
        return {float(size.X), float(size.Y)};
    }
    static std::vector<Level> Levels() {
        std::vector<Level> levels;
        for (const engine::Canvas* canvas : engine::Canvas::All()) {
            // A canvas on a stage is seen by the stage's camera, which takes precedence over its
            // own.
            const auto stage = canvas->GetObject().GetAbove<Stage>(engine::Inactive::Included);
            const auto camera = stage ? stage->Camera() : canvas->SeenBy();
            if (!canvas->IsOwn() || !camera || !camera->IsActiveAndEnabled()) continue;
            const float distance = camera->WorldToViewport(canvas->GetObject().Position()).Z;
            levels.push_back(
                {{camera->Depth, canvas->SortingLayerNumber(), canvas->SortingOrder, -distance}, canvas, camera});
        }
        std::ranges::sort(levels, {}, &Level::Rank);
        return levels;
    }

    void Collect(const Level& level) {
        const auto own = level.Canvas->GetObject().Get<engine::Rectangle>();
        if (!own) return;
        const auto& nodes = own->Tree().Nodes();
        // The walk starts at the canvas's own node, which needn't be the first one in the tree.
        const auto start = std::ranges::find(nodes, &level.Canvas->GetObject(), &engine::LayoutTree::Node::Object);
        Collect(level, nodes, int32_t(start - nodes.begin()), {.Window = m_display});
    }
    /// `above` has the values that the node inherits from its parents.
    void Collect(const Level& level, const std::vector<engine::LayoutTree::Node>& nodes, int32_t index, Piece above) {
        const auto& node = nodes[index];
        // Leaves out the whole branch. A nested canvas that sorts itself has its own rank and is
        // handled as its own level. The level's own canvas must be exempt, or the walk would end
        // at its first node.
        if (!node.IsShown || (node.Canvas && node.Canvas != level.Canvas && node.Canvas->SortsItself)) return;
        Piece piece = above;
        piece.Object = node.Object;
        // Groups multiply: 0.5 inside 0.5 gives 0.25. A group that ignores its parents starts
        // again from its own value.
        if (node.Group) piece.Opacity = node.Group->Opacity * (node.Group->IgnoresParents ? 1 : above.Opacity);
        if (piece.Opacity < 0.05f) return;
        piece.Area = OnDisplay(level, *node.Object, node.Rectangle->Area());
        // A width of 100 units that takes 200 pixels gives 2. The lower limit avoids a division by
        // zero.
        piece.Scale = piece.Area.Size().X / std::max(node.Rectangle->Area().Size().X, 0.01f);
        if (node.Mask) {
            // Nested masks can only shrink the window, never widen it.
            piece.Window = Common(piece.Window, piece.Area);
            piece.IsScrolled =
                above.IsScrolled || node.Object->GetAbove<engine::ScrollView>() || node.Object->Get<ScrollArea>();
        }
        // Saved before AddWidget(), so that children inherit the opacity of groups but not that of
        // this widget's own colour.
        above = piece;
        AddWidget(level, node, piece);
        // End is the index behind the node's last descendant, so this jumps from sibling to
        // sibling. With nodes[4].End == 6, the child after 4 is 6. Parents are added before their
        // children, which are drawn over them.
        for (int32_t child = index + 1; child < node.End; child = nodes[child].End) Collect(level, nodes, child, above);
    }
    void AddWidget(const Level& level, const engine::LayoutTree::Node& node, Piece piece) {
        if (const auto control = node.Object->Get<Control>(); control && IsButton(*control)) piece.Button = &*control;
        // A node without a widget gets 0 and can only be added as a button. Buttons stay even if
        // they are transparent, since they can still be pressed.
        piece.Opacity *= node.Widget ? node.Widget->Color.Opacity * node.Widget->StateColor.Opacity : 0;
        if (piece.Opacity > 0.05f) {
            piece.Picture = dynamic_cast<const engine::Image*>(node.Widget);
            piece.Text = dynamic_cast<const engine::Label*>(node.Widget);
        }
        if (piece.Text && piece.Text->Text().empty()) piece.Text = nullptr;
        // Letters() needs a first and a last line, so empty texts are dropped before.
        if (piece.Text) piece.Area = OnDisplay(level, *node.Object, Letters(*piece.Text, node.Rectangle->Area()));
        // Everything behind a dark overlay is ignored.
        if (piece.Picture && piece.Opacity > 0.4f && Covers(piece.Area, m_display)) m_pieces.clear();
        // Comes after the clearing, so that the overlay itself stays in the list as its first
        // piece.
        if (piece.Text || piece.Picture || piece.Button) m_pieces.push_back(piece);
    }
    /// A control without events only covers what is behind it.
    static bool IsButton(Control& control) {
        return control.IsActiveAndEnabled() && control.Interactable && IsTouchable(control.GetObject()) &&
               !control.GetObject().Get<ScrollArea>() && // it is dragged, not pressed
               (control.EventClick || control.EventDown || control.MessageClick().m_targetObject);
    }

    // ---- Areas

    static Rect OnDisplay(const Level& level, const engine::SceneObject& object, const Rect& area) {
        const auto place = [&](Vector2f point) {
            const Vector3f at = level.Camera->WorldToScreen(object.PointToWorld({point.X, point.Y, 0}));
            return Vector2f{at.X, at.Y};
        };
        // Two corners describe the area only if the object isn't rotated.
        return {place(area.Min), place(area.Max)};
    }
    /// Returns the area of the text, without the space above and below its letters.
    static Rect Letters(const engine::Label& text, const Rect& area) {
        constexpr float AirAbove = 0.25f, AirBelow = 0.2f; // as fractions of the line height
        const auto lines = text.Layout().Lines();
        // lowest() is needed because min() is the smallest positive float.
        float left = std::numeric_limits<float>::max(), right = std::numeric_limits<float>::lowest();
        for (const auto& line : lines) {
            left = std::min(left, line.Left);
            right = std::max(right, line.Left + line.Width);
        }
        const auto &first = lines.front(), &last = lines.back();
        // Lines are measured from the upper left corner, with Y pointing up. If the area ends at
        // 100 and its single line has Top 0 and Height 20, the letters reach from 84 to 95.
        return {{area.Min.X + left, area.Max.Y + last.Top - last.Height * (1 - AirBelow)},
                {area.Min.X + right, area.Max.Y + first.Top - first.Height * AirAbove}};
    }
    static Rect Common(const Rect& a, const Rect& b) {
        // Areas that don't meet give a negative size, such as 20 to 10 for 0 to 10 and 20 to 30.
        // IsEmpty() accounts for that.
        return {{std::max(a.Min.X, b.Min.X), std::max(a.Min.Y, b.Min.Y)},
                {std::min(a.Max.X, b.Max.X), std::min(a.Max.Y, b.Max.Y)}};
    }
    static bool IsEmpty(const Rect& area) { return area.Size().X < Tolerance || area.Size().Y < Tolerance; }
    static bool Covers(const Rect& outer, const Rect& inner) {
        return outer.Min.X <= inner.Min.X + Tolerance && outer.Min.Y <= inner.Min.Y + Tolerance &&
               outer.Max.X >= inner.Max.X - Tolerance && outer.Max.Y >= inner.Max.Y - Tolerance;
    }
    static Rect Seen(const Piece& piece) { return Common(piece.Area, piece.Window); }

    // ---- Texts

    /// Objects on the stage are tilted, but areas aren't.
    static bool IsOnStage(const engine::SceneObject& object) {
        return bool(object.GetAbove<Stage>(engine::Inactive::Included));
    }
    void CheckText(const Piece& piece, size_t index) {
        const engine::Label& label = *piece.Text;
        static const std::regex missing(">\\w+<"), unfilled("\\{\\d+\\}");
        // Tags must go first, or "<b>Gold</b>" would match as ">Gold<".
        const std::string plain = label.Style().HasTags ? ZRText::RemoveTags(label.Text()) : label.Text();
        if (std::regex_search(plain, missing)) Add(piece, "has no such text");
        if (std::regex_search(plain, unfilled)) Add(piece, "isn't filled");
        // The two checks above also apply to texts that are scrolled out of sight. Those below
        // need a visible part.
        if (IsEmpty(Seen(piece))) return;
        if (IsCut(label)) Add(piece, "is cut");
        if (!piece.IsScrolled && !Covers(piece.Window, piece.Area)) Add(piece, "lies outside");
        if (RunsOver(label)) Add(piece, "runs over its box");
        // Letters of size 20 at a scale of 0.4 have 8 pixels and are reported.
        if (SizeOfLetters(label) * piece.Scale < SmallestLetters) Add(piece, "is too small");
        for (size_t later = index + 1; later < m_pieces.size(); ++later) CheckCover(piece, m_pieces[later]);
    }
    static bool IsCut(const engine::Label& label) {
        if (!label.Style().IsFitted) return label.Text().ends_with(ZRText::TripleDots);
        if (label.Layout().Glyphs().empty()) return false;
        // Lays the text out again without passing the label's box and compares the glyphs. The
        // last glyph is compared too, because a shortened text can have as many glyphs as the
        // whole one.
        const engine::TextLayout whole(label.Text(), label.Style());
        const auto all = whole.Glyphs(), shown = label.Layout().Glyphs();
        return !all.empty() && (all.size() != shown.size() || all.back().Number != shown.back().Number);
    }
    static bool RunsOver(const engine::Label& label) {
        const Vector2f room = label.GetObject().Get<engine::Rectangle>()->Size(), size = label.Layout().Size();
        // Works in units of the canvas, not in pixels. A single line may be higher than its box.
        return size.X > room.X + Tolerance || (label.Layout().Lines().size() > 1 && size.Y > room.Y + Tolerance);
    }
    static float SizeOfLetters(const engine::Label& label) {
        float smallest = label.Style().Size;
        // Single glyphs can be smaller than the style's size, and the smallest one decides.
        for (const auto& glyph : label.Layout().Glyphs()) smallest = std::min(smallest, glyph.Size);
        return smallest;
    }
    void CheckCover(const Piece& text, const Piece& later) {
        const Rect common = Common(Seen(text), Seen(later));
        if (IsEmpty(common) || (text.IsScrolled && !later.IsScrolled)) return; // scrolling can uncover it
        if (later.Text) return Add(text, "lies below the text \"" + later.Text->Text() + "\"");
        // Only the middle of the shared area is tested, so a picture that is transparent there
        // doesn't count.
        if (later.Picture && IsOpaque(later, common.At(0.5f, 0.5f)))
            Add(text, "lies below the picture " + later.Object->Name());
    }

    // ---- Pictures

    /// Returns the pixel of the sprite that is drawn at `place` of a stretched side. `length` is the side's length in
    /// pixels of the sprite.
    static int32_t PixelAt(float place, float length, int32_t size, int32_t lower, int32_t upper) {
        const float at = place * length;
        // Without borders, or if they leave no room between them, the whole side is stretched
        // evenly. The clamp keeps place 1 on the last pixel.
        if (lower + upper == 0 || length <= lower + upper) return std::clamp(int32_t(place * size), 0, size - 1);
        if (at < lower) return int32_t(at);
        if (at > length - upper) return std::clamp(int32_t(size - (length - at)), 0, size - 1);
        // Borders keep their size and only the part between them is stretched. With length 100,
        // size 30 and borders of 10, place 0.05 gives pixel 5, 0.95 gives 25 and 0.5 gives 10 + 4
        // = 14.
        return lower + int32_t((at - lower) / (length - lower - upper) * (size - lower - upper - 1));
    }
    static bool IsOpaque(const Piece& piece, Vector2f point) {
        constexpr float Enough = 0.5f;
        const auto& sprite = piece.Picture->Sprite;
        if (piece.Opacity < Enough || piece.Picture->Fill <= 0) return false;
        // Without a texture there are no transparent pixels to look up.
        if (!sprite || !sprite->Texture) return true;
        Rect area = piece.Area;
        const float perPixel = piece.Scale * 100 / sprite->PixelsPerUnit;
        if (piece.Picture->KeepsAspect) {
            // The smaller factor makes the sprite fit: 50x100 in an area of 200x200 is drawn as
            // 100x200 in the middle. Points in the strips beside it are not covered.
            const float scale = std::min(area.Size().X / float(sprite->Size.X), area.Size().Y / float(sprite->Size.Y));
            const Vector2f middle = area.At(0.5f, 0.5f);
            const Vector2f half{float(sprite->Size.X) * scale / 2, float(sprite->Size.Y) * scale / 2};
            area = {{middle.X - half.X, middle.Y - half.Y}, {middle.X + half.X, middle.Y + half.Y}};
        }
        if (!area.Contains(point)) return false;
        const Vector2f size = area.Size(), share{(point.X - area.Min.X) / size.X, (point.Y - area.Min.Y) / size.Y};
        const int32_t x =
            PixelAt(share.X, size.X / perPixel, sprite->Size.X, sprite->LowerBorder.X, sprite->UpperBorder.X);
        const int32_t y =
            PixelAt(share.Y, size.Y / perPixel, sprite->Size.Y, sprite->LowerBorder.Y, sprite->UpperBorder.Y);
        const engine::Picture& picture = sprite->Texture->Picture();
        // The sprite may be a part of a larger texture, so its corner is added and rows have the
        // width of the whole picture.
        const size_t at = size_t(sprite->Corner.Y + y) * picture.Size.X + sprite->Corner.X + x;
        // Both opacities count: 0.8 for the piece and 153 for the pixel give 0.48, which isn't
        // enough.
        return at < picture.Pixels.size() && piece.Opacity * float(picture.Pixels[at].Opacity) / 255 >= Enough;
    }

    // ---- Buttons

    void CheckButton(const Piece& piece) {
        const Rect seen = Seen(piece);
        if (IsEmpty(seen)) return;
        if (!piece.IsScrolled && !Covers(piece.Window, piece.Area)) Add(piece, "lies outside");
        const bool isForFingers = bool(piece.Object->Get<engine::Collider2D>()); // otherwise only for gamepads
        // The second point helps buttons whose middle is taken by another control. Only a failure
        // at both is a fault.
        if (isForFingers && !IsReachedAt(piece, seen.At(0.5f, 0.5f)) && !IsReachedAt(piece, seen.At(0.15f, 0.15f)))
            Add(piece, "can't be touched");
        for (size_t other = 0; other < m_pieces.size(); ++other)
            if (m_pieces[other].Text && IsHalfOver(m_pieces[other], seen) &&
                !HasOwnGround(m_pieces[other], other, piece))
                Add(piece, "lies below half of the text \"" + m_pieces[other].Text->Text() + "\"");
    }
    static bool IsHalfOver(const Piece& text, const Rect& button) {
        const Rect letters = Seen(text);
        // A label inside its button doesn't count, nor does a text that surrounds it. For a button
        // from 0 to 100, letters from 80 to 140 do.
        return !IsEmpty(Common(letters, button)) && !Covers(button, letters) && !Covers(letters, button);
    }
    /// True if the text has a background of its own, such as a badge, and not only that of the button.
    bool HasOwnGround(const Piece& text, size_t index, const Piece& button) const {
        const Vector2f middle = Seen(text).At(0.5f, 0.5f);
        // Goes back from the text to the nearest opaque picture behind its middle, which alone
        // decides. If that also covers the button, it is the button's or the panel's background.
        // The comparison comes before the decrement, so index 0 ends the loop.
        while (index-- > 0)
            if (m_pieces[index].Picture && IsOpaque(m_pieces[index], middle))
                return !Covers(Seen(m_pieces[index]), Seen(button));
        return false;
    }
    /// True if a finger can reach the button, or if an overlay must be touched first.
    bool IsReachedAt(const Piece& button, Vector2f point) const {
        for (const auto& clicker : UIManager::Instance().ControlInput().Clickers())
            for (const auto& hit : clicker->GetAllControls({point.X, point.Y, 0})) {
                // The first interactable control that is hit decides, and those behind it are not
                // considered.
                if (!hit.Control->Interactable) continue;
                const auto found = std::ranges::find(m_pieces, hit.Control.Get(), &Piece::Button);
                // A control that covers the whole display is accepted, as touching it comes first.
                return hit.Control.Get() == button.Button ||
                       (found != m_pieces.end() && Covers(found->Area, m_display));
            }
        return false;
    }

    const Rect m_display;
    std::vector<Piece> m_pieces; // in draw order
    std::vector<std::string> m_found;
};
