#pragma once

#include "core/sync.h"
#include "streams/xml_item.h"

// Files that instances, also of other plug-ins in this process, change in turn: who reads one to write it back holds
// this lock from before the one to after the other.
YLock& GetSettingsFilesLock();

// A missing file reads as an empty item of that name; any other failure is thrown.
YXMLItem LoadSettingsFile(const YString& path, const YString& rootName);

// Renames the file to its name and the ending, with a number when that is taken.
void PutFileAside(const YString& path, const YString& ending);
