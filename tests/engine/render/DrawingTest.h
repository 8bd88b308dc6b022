#pragma once

#include "base/File.h"
#include "engine/Offscreen.h"
#include "engine/device/Log.h"
#include "engine/render/Camera.h"
#include "engine/render/Drawing.h"
#include "engine/scene/Scene.h"

#include <gmock/gmock.h>
#include <png.h>

namespace engine {

/// A running application that draws. OpenGL errors fail the test.
struct DrawingTest : testing::Test, Offscreen {
    static constexpr Vector2i Size{480, 270};

    DrawingTest() : Offscreen(Size) {
        Subscriptions.Add(IEngineLog::EventMessageReceived,
                          [](const std::string& message, const std::string&, LogType type) {
                              EXPECT_TRUE(type == LogType::Log || type == LogType::Warning) << message;
                          });
    }

    /// Adds a camera that shows `height` units of the scene, centred on the origin.
    static Camera& AddCamera(float height) {
        SceneObject& object = Scene::Create("camera");
        object.SetPosition({0, 0, -10});
        auto& camera = object.Add<Camera>();
        camera.IsOrthographic = true;
        camera.OrthographicSize = height / 2;
        camera.Clear = CameraClear::Color;
        return camera;
    }

    Picture DrawFrame() {
        App->Step(0.02);
        return Drawing::Current().ReadScreen();
    }

    /// Compares the picture with tests/engine/render/pictures/NAME.png. A few pixels may differ, since older processors
    /// round differently. The drawn picture is saved in build/pictures/.
    static void ExpectPicture(const Picture& drawn, const std::string& name) {
        SavePicture(drawn, "build/pictures/" + name + ".png");
        const std::filesystem::path reference = "tests/engine/render/pictures/" + name + ".png";
        ASSERT_TRUE(exists(reference)) << "Look at build/pictures/" << name << ".png, then keep it as " << reference;
        const Picture expected = Picture::FromFile(base::ReadFile(reference));
        ASSERT_EQ(drawn.Size, expected.Size);
        size_t different = 0;
        for (size_t i = 0; i < drawn.Pixels.size(); ++i) different += !IsNear(drawn.Pixels[i], expected.Pixels[i]);
        EXPECT_LE(different, drawn.Pixels.size() / 1000) << "See build/pictures/" << name << ".png";
    }

    BX::Core::Subscriptions Subscriptions;

    static void SavePicture(const Picture& picture, const std::filesystem::path& file) {
        create_directories(file.parent_path());
        png_image image{.version = PNG_IMAGE_VERSION,
                        .width = png_uint_32(picture.Size.X),
                        .height = png_uint_32(picture.Size.Y),
                        .format = PNG_FORMAT_RGBA};
        // The row length is negative because the first row is at the bottom.
        png_image_write_to_file(&image, file.c_str(), 0, picture.Pixels.data(), -picture.Size.X * 4, nullptr);
    }

private:
    static bool IsNear(Picture::Pixel a, Picture::Pixel b) {
        const auto isNear = [](int x, int y) { return std::abs(x - y) <= 3; };
        return isNear(a.Red, b.Red) && isNear(a.Green, b.Green) && isNear(a.Blue, b.Blue);
    }
};

}
