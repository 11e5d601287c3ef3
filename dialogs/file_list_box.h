#pragma once

#include "widgets/dialog_link.h"
#include "widgets/file_list_item.h"

// The only extension of these files; empty when there are several or none. Names are then shown and typed without it.
YString GetOnlyExtension(const YFileType& type);
// What people have typed, with that extension unless they have typed it, too.
YString AddOnlyExtension(const YString& name, const YFileType& type);

// The files of one folder. People can rename and delete them.
class YFileListBox final : public YListBox {
public:
    explicit YFileListBox(YControl* parent, const YString& name = {}, bool showsIcons = true);

    // In place of what is listed.
    void Fill(const YString& directory, const YFileType& type);
    void Clear();
    void AddActionButtons();

    const YString& GetDirectory() const { return directory_; }
    YString GetSelectedFileName() const; // empty: none
    // Nothing is selected when there is no such file.
    void SelectFile(const YString& name);

private:
    YFileListBoxItem* GetSelectedFile() const { return static_cast<YFileListBoxItem*>(GetSelectedItem()); }
    void Rename(const YOnClickParams&);
    void DeleteSelected(const YOnClickParams&);

    YString directory_;
    YFileType type_;
    bool showsIcons_;
};
