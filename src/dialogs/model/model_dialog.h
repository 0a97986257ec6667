#pragma once

// What the dialogs "open", "new" and "save as" have in common: a folder and a name, each with the last ones that were used, and, but for
// "new", a table of the folder's models. Only one of them is open at a time. Folders end with a separator.

#include <memory>
#include <string>
#include <string_view>

#include "dialogs/controls/list_controls.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/model/model_table.h"

class diaModelDialog_ci : public diaCommonDialog_ci {
public:
    diaModelDialog_ci(const DString_c& name,
                      const DString_c& definition);  // displayed and current, the last model's folder the current one
    ~diaModelDialog_ci() override;                   // remembers how the table is sorted

    bool OnTableInput(const DString_c& table, const DString_c& command, const DString_c& typed) override;
    bool OnCommandValue(const DString_c& command, const DString_c& value) override;
    bool OnCommand(const DString_c& command) override;

protected:
    using Memory_t = diaCommonCompletingMemoryOptionMenuControl_ci;
    static void Remember(Memory_t& menu, const std::string& text);
    static std::string TextOf(const Memory_t& menu);  // trimmed

    void CreateTable();  // sorted as the last time
    void SortTable();
    bool SelectModel(const std::string& name);  // its row, and its name into the field

    bool AddDirectoryToMenu(const std::string& folder);  // shows it
    void ProposeNewModelName();
    virtual bool BrowseModelFolder() = 0;
    static std::string AskForFolder(const std::string& start);  // "" when the user cancels

    // What the user has entered. A name may be a path, and then tells the folder; that one becomes the current one.
    struct Entry_s {
        std::string folder, name;
        std::string Path() const { return folder + name; }
    };
    std::string GetFolder() const;
    Entry_s GetFolderAndName() const;
    void RememberEntry(const Entry_s&);

    // Before the dialog came the user was asked about the open model, but he may have worked on since. False: he wants to keep it open.
    bool MayLeaveOpenModel();

    Memory_t m_Directories{"DirectoryOptionMenu"}, m_ModelNames{"ModelNameOptionMenu"};
    std::unique_ptr<diaModelTable_ci> m_Table;

private:
    void InitFolderMenus();

    DString_c m_SortColumn = "ModelsColumn";
    int m_SortInverse = 0;
    int m_AskedAtStamp;
};

std::string diaGetLastModel();                                              // its folder; "" when there was none
bool diaConfirmModelFolder(const char* dialog, const std::string& folder);  // true when it exists, or the user has let it be made
bool diaCloseModelDialogs();                                                // true
std::string diaNormaliseServerName(std::string_view typed);                 // "srv" is tcpip:srv,1238; "srv:1500" tcpip:srv,1500; "" stays
