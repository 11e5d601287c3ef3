#include "styles/chosen_style.h"

#include "core/data_folder.h"
#include "core/exception.h"
#include "core/file.h"
#include "streams/xml_item.h"
#include "styles/textured_style.h"

std::unique_ptr<YControlStyle> MakeChosenStyle()
{
    YXMLItem configuration;
    Guarded("MakeChosenStyle", [&] {
        const YString path = GetDataFilePath("Style.cfg");
        if (!path.IsEmpty() && PathExists(path))
            configuration.LoadFromFile(path);
    });
    auto style = std::make_unique<YTexturedStyle>();
    style->LoadConfiguration(configuration);
    return style;
}
