#include "plugin/settings_files.h"

#include "core/file.h"

YLock& GetSettingsFilesLock()
{
    static YLock& lock = *new YLock;
    return lock;
}

YXMLItem LoadSettingsFile(const YString& path, const YString& rootName)
{
    YXMLItem root(rootName);
    if (PathExists(path))
        root.LoadFromFile(path);
    return root;
}

void PutFileAside(const YString& path, const YString& ending)
{
    YString target = path + ending;
    for (int i = 2; PathExists(target); ++i)
        target = path + ending + YString::FromInteger(i);
    RenameFile(path, target);
}
