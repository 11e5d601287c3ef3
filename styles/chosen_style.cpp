/*
 * Makes the style from the person's configuration file or, where there is none, from the desktop's
 * scale alone.
 */
#include "styles/chosen_style.h"

#include "core/data_folder.h"
#include "core/exception.h"
#include "core/file.h"
#include "platform/screen.h"
#include "streams/xml_item.h"
#include "styles/textured_style.h"

#include <algorithm>
#include <cmath>

namespace {

// In quarters: the sizes that people choose by hand, too. Smaller than delivered nobody could read it.
double GetDesktopScale()
{
    // Rounded down to quarters: 1.3 gives 5.2, then 5, then 1.25. A scale of 0.8 becomes 1, and 3
    // becomes 2.
    return std::clamp(std::floor(platform::GetTextScale() * 4) / 4, 1.0, 2.0);
}

} // namespace

std::unique_ptr<YControlStyle> MakeChosenStyle()
{
    YXMLItem configuration;
    Guarded("MakeChosenStyle", [&] {
        const YString path = GetDataFilePath("Style.cfg");
        if (!path.IsEmpty() && PathExists(path)) {
            configuration.LoadFromFile(path);
            // Leaves just the lambda; the style is made below either way.
            return;
        }
        const double scale = GetDesktopScale();
        configuration.SetAttributeDouble("ResizeX", scale);
        configuration.SetAttributeDouble("ResizeY", scale);
    });
    auto style = std::make_unique<YTexturedStyle>();
    style->LoadConfiguration(configuration);
    return style;
}
