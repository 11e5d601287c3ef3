#include "platform/screen.h"

namespace platform {

struct PointerShape::Shape {};

PointerShape::PointerShape(const uint32_t*, int, int, YPoint, uint8_t) : shape_(std::make_shared<Shape>())
{
}

} // namespace platform
