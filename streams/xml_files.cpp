/*
 * Loads and saves an XML tree by path; if Save throws, Commit isn't reached and the old file
 * stays.
 */
#include "streams/file_stream.h"
#include "streams/replacing_file.h"
#include "streams/xml_item.h"

YXMLItem::Extent YXMLItem::LoadFromFile(const YString& path)
{
    YStdFileStream file(path, YFileMode::Read);
    return Load(file);
}

void YXMLItem::SaveToFile(const YString& path, Layout layout, const YString& encoding) const
{
    YReplacingFile file(path);
    Save(file, layout, encoding);
    file.Commit();
}

void YXMLItem::SaveCompressedToFile(const YString& path, const YString& encoding) const
{
    YReplacingFile file(path);
    SaveCompressed(file, encoding);
    file.Commit();
}
