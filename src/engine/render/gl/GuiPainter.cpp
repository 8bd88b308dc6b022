#include "engine/render/gl/GuiPainter.h"

#include <backends/imgui_impl_opengl3.h>
#include <imgui.h>

namespace engine {

GuiPainter::GuiPainter() {
    ImGui_ImplOpenGL3_Init("#version 330 core");
    ImGui_ImplOpenGL3_NewFrame(); // creates its shaders and buffers
}
GuiPainter::~GuiPainter() { ImGui_ImplOpenGL3_Shutdown(); }

void GuiPainter::Draw(ImDrawData& content) const { ImGui_ImplOpenGL3_RenderDrawData(&content); }

}
