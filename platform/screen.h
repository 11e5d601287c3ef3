#pragma once

#include "core/rect.h"

#include <cstdint>
#include <memory>

namespace platform {

class Window;

// What windows may cover of the monitor nearest to the point, or of the primary one.
YRect GetWorkArea(const YPoint* near);
// What it answers without a display.
inline YSize screenWithoutDisplay = {1920, 1080};

// How large the desktop shows texts, as a part of their usual size; 1 when it doesn't say.
double GetTextScale();

// While input is handled, these answer for the moment at which it was made.
YPoint GetPointer(); // on the screen
uint8_t GetModifiers();

// Puts the pointer to a point of the window. Motions that were made before the desktop obeys are reported as if they
// had begun there, so a drag that puts the pointer back after each step counts each way once.
bool MovePointer(Window& window, YPoint point);

// A picture of the mouse pointer in the desktop's form. Copies share it.
class PointerShape {
public:
    PointerShape() = default; // the desktop's own arrow
    // Pixels below the minimal alpha are clear, the others opaque.
    PointerShape(const uint32_t* pixels, int width, int height, YPoint hotSpot, uint8_t minimalAlpha);

    friend bool operator==(const PointerShape&, const PointerShape&) = default;

private:
    friend class NativeWindow;
    uint32_t GetNative() const;

    struct Shape;
    std::shared_ptr<const Shape> shape_;
};

} // namespace platform
