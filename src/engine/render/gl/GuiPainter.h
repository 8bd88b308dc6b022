#pragma once

struct ImDrawData;

namespace engine {

/// Draws the DevGui over the finished picture.
class GuiPainter {
public:
    GuiPainter();
    GuiPainter(const GuiPainter&) = delete;
    ~GuiPainter();
    void Draw(ImDrawData& content) const;
};

}
