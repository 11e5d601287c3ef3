/*
 * Shows windows without a display and turns them into bitmaps or PNG files. Making a Sheet opens
 * the event loop and sets the maker of styles, so it has to exist before the first window; its
 * destructor ends the window system, so it has to outlive the last one. Save relies on Take, which
 * shows the window, serves the event loop and then takes the picture from the window's descriptor.
 */
#pragma once

#include "gui/control.h"
#include "gui/panel.h"
#include "gui/window_descriptor.h"
#include "gui/windows.h"
#include "platform/event_loop.h"
#include "resources/built_in_style.h"
#include "styles/style_files.h"
#include "styles/textured_style.h"

#include <cstdio>

// Pictures of windows without a desktop, with the product's style.
class Sheet {
public:
    // Another style than the built-in one is looked for below XDG_DATA_HOME.
    explicit Sheet(double scale = 1, const char* style = "") : Sheet(scale, scale, style) {}
    Sheet(double scaleX, double scaleY, const char* style = "")
    {
        platform::EventLoop& loop = platform::EventLoop::Get();
        loop.OpenWithoutDisplay();
        loop.itemDone = [] { YEventProcessor::Global().ProcessPendingEvents(); };
        SetBuiltInStyle(GetBuiltInStyle());
        // Static because the maker below runs after the constructor has returned and captures
        // nothing. Another Sheet overwrites the same attributes.
        static YXMLItem configuration;
        configuration.SetAttributeDouble("ResizeX", scaleX);
        configuration.SetAttributeDouble("ResizeY", scaleY);
        configuration.SetAttribute("Style", style);
        YWindows::SetStyleMaker([] {
            auto made = std::make_unique<YTexturedStyle>();
            made->LoadConfiguration(configuration);
            std::printf("%s%s\n", made->GetDefinitionName().ToStdString().c_str(),
                        made->TakeLoadMessage().ToStdString().c_str());
            return std::unique_ptr<YControlStyle>(std::move(made));
        });
    }
    ~Sheet() { YWindows::End(); }
    Sheet(const Sheet&) = delete;
    Sheet& operator=(const Sheet&) = delete;

    // Shows the window for a turn.
    static YBitmap Take(YControl& window)
    {
        YWindowDescriptor& descriptor = *window.GetDescriptor();
        descriptor.savesState = false;
        window.ShowModeless(nullptr);
        platform::EventLoop::Get().Serve();
        YBitmap picture = descriptor.picture;
        // Makes each pixel opaque, whatever alpha painting has left.
        picture.SetAlpha(255);
        return picture;
    }
    static void Save(YControl& window, const char* path)
    {
        Take(window).SavePNGFile(YString::FromUTF8(path));
        std::printf("%s\n", path);
    }
};
