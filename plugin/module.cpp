/*
 * Sets two folder names before the base class initializes, and adds an input for the documentation
 * after it.
 */
#include "plugin/module.h"

#include "core/data_folder.h"
#include "core/editor_link.h"

void Module::Initialize()
{
    YDataFolderNames& names = GetDataFolderNames();
    names.data = "Arbenlo YCrestura";
    names.documentation = "VudAdurere";
    EditorLink.windowsCloseOnFocusLoss = true;
    YWindowsModule::Initialize();
    names.documentationInputs.Add("GENDOC_MIDI");
}
