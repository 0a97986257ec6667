/*
 * One class serves whole reference models, groups and the objects inside them, told apart by the
 * kind in the record. A reload can be given its text beforehand with SetRefreshText or directly in
 * Refresh.
 */
#pragma once

// Reference models and the objects inside them.

#include <string>
#include <vector>

#include "corpa/objects/co_object.h"
#include "corpa/records/reference.h"

enum ReferenceKind_e { REFERENCE_MODEL = 2, REFERENCE_CONTENT = 3, REFERENCE_GROUP = 4 };

class rmReferenceObjectAggregate_c : public coRecordObject_c<db_reference_s> {
public:
    explicit rmReferenceObjectAggregate_c(int kind = REFERENCE_MODEL);
    bool Accept(coVisitor_c&) override;

    bool SetPoints(const std::vector<Vector_c>&);  // one point
    std::vector<Vector_c> GetPoints() const;
    bool SetFileName(const std::string&);  // as typed; empty: no file
    std::string GetFileName() const;
    bool SetScale(double);
    double GetScale() const;
    bool SetDisplayState(int);  // 1 shown, 3 hidden
    int GetDisplayState() const;
    bool SetText(int n, const std::string&);  // 1 to 3
    std::string GetText(int n) const;

    int GetReferenceModel() const;  // 0: is itself the whole model
    Ids_t GetSubObjects() const;
    bool IsSubdivided() const;
    // Changes nothing: tells whether the object exists, is a whole model and names a file, which
    // Refresh demands too.
    bool PrepareReload();
    void SetRefreshText(const std::string&);
    bool Refresh(const std::string& text, const std::vector<std::string>& texts);

    int SetInput(int index, const std::vector<Vector_c>&) override;
    using coCommonObject_c::SetInput;

private:
    // Kept in this object, not in its record, until Refresh is called without a text.
    std::string refreshText;
};
