#include "core/data_folder.h"

#include "core/exception.h"
#include "core/file.h"
#include "core/path.h"
#include "streams/file_stream.h"

namespace {

YString (*builtInDocumentation)(const YString& pieceName) = [](const YString&) { return YString(); };

} // namespace

YDataFolderNames& GetDataFolderNames()
{
    static YDataFolderNames& names = *new YDataFolderNames;
    return names;
}

YString GetDataPath(const YString& name)
{
    YString path;
    Guarded("GetDataPath", [&] {
        path = CombinePaths(GetSystemPath(YSystemFolder::UserData), name);
        YFile::CreatePath(path);
    });
    return path;
}

YString GetDataFilePath()
{
    return GetDataPath(GetDataFolderNames().data);
}

YString GetDataFilePath(const YString& fileName)
{
    const YString folder = GetDataFilePath();
    return folder.IsEmpty() ? folder : CombinePaths(folder, fileName);
}

YString GetGlobalDataPath()
{
    return GetDataPath("Data");
}

void SetBuiltInDocumentation(YString (*get)(const YString& pieceName))
{
    builtInDocumentation = get;
}

YString LoadDocumentation(const YString& pieceName)
{
    return Guarded("LoadDocumentation", YString(), [&] {
        const YString folder = CombinePaths(GetGlobalDataPath(), GetDataFolderNames().documentation);
        const YString path = CombinePaths(folder, JoinNameAndExtension(pieceName, "txt"));
        return PathExists(path) ? YStdFileStream(path, YFileMode::Read).ReadAllAsString(true)
                                : builtInDocumentation(pieceName);
    });
}
