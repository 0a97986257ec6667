#pragma once

// Materials as a text, to hand them on to other models:
//
//     MATERIAL DATABASE EXPORT VERSION = 1
//
//     MATERIAL_NAME = "S235JR"; MATERIAL_TYPE = 1;
//     {
//         ALIAS_NAME1                    "S235"
//         PROFILE_DENSITY                7.850000E+03
//     };
//
// Behind the materials stand the definitions of their further properties.

#include <deque>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "indexa/materials.h"

class diaMaterialExport_c {  // false: the file is not in place; why is told, unless it could not be begun
public:
    explicit diaMaterialExport_c(mdbMaterialManager_i* materials) : materials(materials) {}
    bool ExportCatalog(const std::string& path) const;
    bool ExportItem(const std::string& path, const std::string& name) const;  // without an unknown one
    bool ExportBranch(const std::string& path, int type) const;
    std::string TextOf(const std::vector<std::string>& names, bool withAllDefinitions = false) const;

private:
    bool Write(const std::string& path, const std::vector<std::string>& names, bool withAllDefinitions) const;

    mdbMaterialManager_i* materials;
};

// Reads the whole file first: one that is cut off changes nothing. Then come the definitions and the materials, one after the other.
// What the catalog has with other values is asked about, and the import goes on with the answer.
class diaMaterialImport_c : public std::enable_shared_from_this<diaMaterialImport_c> {
public:
    enum Object_e { Material, Definition };
    enum Action_e { Replace, Merge, Leave };
    enum Mode_e { ForAll = 1, ForThis = 2 };

    explicit diaMaterialImport_c(mdbMaterialManager_i* materials) : materials(materials) {}
    bool ImportFile(const std::string& path);            // owned by a shared pointer; false: unreadable, and told
    bool ImportFileUnattended(const std::string& path);  // replaces without asking
    bool ImportFolder(const std::string& folder);        // every .lis file, unattended; false without one, or when one failed

    bool OnConfirmation(int object, int action, int mode);  // the answer to the open question

private:
    struct Material_s {
        std::string name;
        int type = 0;
        std::vector<std::pair<std::string, std::string>> values;
        bool operator==(const Material_s&) const = default;
    };
    bool Read(const std::string& path);
    bool ReadText(const std::string&);
    bool IsAsKnown(const Material_s&) const;  // all that the catalog has, with the same values
    void GoOn();
    bool ApplyDefinition(const mdbPropertyDefinition_t&);  // false: it waits for an answer
    bool ApplyMaterial(const Material_s&);
    bool Ask(Object_e, const std::string& name);
    void Refuse(const char* message, const std::string& argument) const;

    mdbMaterialManager_i* materials;
    std::deque<mdbPropertyDefinition_t> definitions;
    std::deque<Material_s> items;
    int action[2] = {-1, -1};  // for all further conflicts, of materials and of definitions; -1: ask
    int answer = -1;           // to the question about the first that waits
    bool isUnattended = false;
    std::vector<std::string> refused;  // with their reasons
};

// The question dialog. It keeps the importer, and has a name of its own for each question.
void diaShowMaterialImportConfirmation(int object, const std::string& name, const std::shared_ptr<diaMaterialImport_c>&);
void diaCloseMaterialImportConfirmations();  // with the editor: what is imported later would not be saved
