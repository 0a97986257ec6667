#pragma once

// The folders into which a user files components. They are kept in ComponentCatalogTreeView.txt among the attribute files, a line for each
// component, or for a folder that holds nothing:
//
//     /Stairs/Steel/COMPONENT/1012/Stair joint       with saved settings: …/1012/their name/Stair joint
//     /Stairs/Empty folder
//
// Fixed folders stand for collections. They are not kept there, and have no components of their own.

#include <string>
#include <vector>

#include "catalogs/components/element.h"

struct dccFolderEntry_s {
    int number = 0;
    std::string first, second;  // what the element is shown as; its name when that is something else

    static dccFolderEntry_s Of(const dccElement_s&);
    dccElement_s Element() const;  // enough to find it
    bool operator==(const dccFolderEntry_s&) const = default;
};

struct dccFolder_s {
    int id = 0;
    std::string name;
    bool isFixed = false;
    std::vector<dccFolderEntry_s> entries;
    std::vector<dccFolder_s> children;
};

bool dccIsFolderName(const std::string&);  // not empty, and the file can hold it

// Folders go by their ids, from 1. Where something is made the answer is its id; 0 and false: there is no such folder, or it was refused.
class dccFolderTree_c {
public:
    bool Load();  // false: there is no file, or no folder in it
    bool Save() const;
    bool Parse(const std::string& text);
    std::string Text() const;

    const std::vector<dccFolder_s>& TopFolders() const { return top; }
    dccFolder_s* Find(int id);
    int ParentOf(int id);  // 0 also for a top one
    int FindByPath(const std::string& path);
    std::string PathOf(int id);                         // "Stairs/Steel/"
    bool IsNameTaken(int id, const std::string& name);  // beside this folder, or by itself

    int AddBeside(int id);  // with a free name
    int AddBelow(int id);
    bool Rename(int id, const std::string& name);
    int Remove(int id);  // the folder that the user sees next

    // Copies stay as they were when they were taken; a cut folder moves as it is.
    bool Copy(int id);
    bool Cut(int id);
    std::string PasteName(int target);                // "" nothing to paste there. A copy beside its original gets a name of its own
    bool Paste(int target, const std::string& name);  // in place of a folder of that name

    void SetCollections(const std::vector<std::string>& names);  // as fixed folders in one that is the last

private:
    std::vector<dccFolder_s>* Siblings(int id);
    int Add(std::vector<dccFolder_s>& folders, size_t place);
    void Renumber(dccFolder_s&);

    std::vector<dccFolder_s> top;
    int nextId = 1;
    dccFolder_s clipboard;  // id 0: empty
    bool isCut = false;
};
