#pragma once

// The material catalog.

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class mdbMaterialItem_i;

struct mdbPropertyDefinition_t {
    int id = 0, category = 0;                // 0 design property, 1 user attribute
    int materialType = -1, designCode = -1;  // -1: all; 0: all types, no code
    std::string name, label;
    int quantityType = 0, orderNumber = 0;
};

class mdbVisitor_i {
public:
    virtual ~mdbVisitor_i() = default;
    virtual void VisitProperty(mdbMaterialItem_i&, const std::string& /*name*/) {}
    virtual void BeginProperties(mdbMaterialItem_i&) {}
    virtual void VisitItem(mdbMaterialItem_i&) {}
    virtual void EndProperties(mdbMaterialItem_i&) {}
    virtual void EndItem(mdbMaterialItem_i&) {}
};

// A copy of one material: it changes nothing until it is stored. Fixed properties: "ALIAS_NAME1" to "ALIAS_NAME3", "PROFILE_DENSITY",
// "PLATE_DENSITY", "MODULUS_OF_ELASTICITY", "POISSONS_RATIO", "THERMAL_DILATATION", "ACTIVE_DESIGN_CODE".
class mdbMaterialItem_i {
public:
    virtual ~mdbMaterialItem_i() = default;

    virtual void SetName(const std::string&) = 0;
    virtual std::string GetName() const = 0;
    virtual bool CheckName() const = 0;
    virtual void SetType(int) = 0;
    virtual int GetType() const = 0;  // 1 steel, 2 concrete, 3 bars, 4 mesh, 5 timber, 6 miscellaneous

    virtual bool SetStringProperty(const std::string& name, const std::string&) = 0;
    virtual bool SetIntProperty(const std::string& name, int) = 0;
    virtual bool SetBoolProperty(const std::string& name, bool) = 0;
    virtual bool SetDoubleProperty(const std::string& name, double) = 0;
    virtual bool GetStringProperty(const std::string& name, std::string&) const = 0;
    virtual bool GetIntProperty(const std::string& name, int&) const = 0;
    virtual bool GetBoolProperty(const std::string& name, bool&) const = 0;
    virtual bool GetDoubleProperty(const std::string& name, double&) const = 0;

    virtual bool GetPropertyNames(int category, int designCode, std::vector<std::string>&) const = 0;  // -1: all; by order number
    virtual std::string GetPropertyLabel(const std::string& name) const = 0;
    virtual bool GetPropertyType(const std::string& name, int&) const = 0;

    virtual std::string GetAlias1() const = 0;
    virtual std::string GetAlias2() const = 0;
    virtual std::string GetAlias3() const = 0;
    virtual double GetProfileDensity() const = 0;
    virtual double GetPlateDensity() const = 0;
    virtual double GetModulusOfElasticity() const = 0;
    virtual double GetPoissonsRatio() const = 0;
    virtual double GetThermalDilatation() const = 0;
    virtual int GetActiveDesignCode() const = 0;

    virtual void PrepareForImport() = 0;  // drops the user-defined values
    virtual void Accept(mdbVisitor_i&) = 0;
};

class mdbMaterialManager_i {  // names are exact, except in FindMaterialName
public:
    std::unique_ptr<mdbMaterialItem_i> GetMaterialItem(const std::string& name);  // null: unknown
    std::unique_ptr<mdbMaterialItem_i> CreateMaterialItem();
    std::vector<std::shared_ptr<mdbMaterialItem_i>> GetMaterialItems();  // in natural order
    bool FindMaterialName(const std::string& text, std::string& name);   // material name or alias, case ignored, the exact one first

    bool AddMaterialItem(const std::string& base, int type, std::string& created);  // base, "base 2", "base 3"…
    bool InsertMaterialItem(const mdbMaterialItem_i&);
    bool UpdateMaterialItem(const mdbMaterialItem_i&);
    bool DeleteMaterialItem(const std::string& name);
    bool RenameMaterialItem(const std::string& from, const std::string& to);
    bool CopyMaterialItem(const std::string& source, const std::string& name);
    bool MaterialExists(const std::string& name);
    bool IsMaterialNameOk(const std::string& name);  // 1 to 31 bytes without control characters and quotes
    bool GetMaterialPropertyNames(const std::string& name, std::vector<std::string>&);  // user-defined ones with a value

    std::vector<mdbPropertyDefinition_t> GetPropertyDefinitions();
    bool GetPropertyDefinition(const std::string& name, mdbPropertyDefinition_t&);
    bool AddPropertyDefinition(mdbPropertyDefinition_t&);  // gives the id
    bool UpdatePropertyDefinition(const mdbPropertyDefinition_t&);
    bool DeletePropertyDefinition(int id);

    uint64_t Revision();                        // raised with every change: a key for caches
    int SaveDatabase(const std::string& path);  // 0 saved, 1 could not take its place, 2 not written

    // Editing: Begin remembers what Restore goes back to. States nest
    bool BeginMaterialEditing();
    bool RestoreMaterialEditing();
    bool EndMaterialEditing();
    bool BeginPropertyDefinitionEditing();
    bool RestorePropertyDefinitions();
    bool CommitPropertyDefinitions();
};
