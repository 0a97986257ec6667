#pragma once

// Values of objects for reports, templates, filters and the programming interface, by template attribute ("WEIGHT_NET", "PROFILE").
// One table for each content type. Numbers in mm, mm², mm³, kg and degrees, dates in seconds of the wall clock; the caller converts.

#include <memory>
#include <string>
#include <string_view>

#include "corpa/store/attributes.h"

namespace model {

using store::Value_t;

struct QueryOptions_s {
    bool designation = true;  // profile names by their designation
    int decimals = -1;        // most decimals of dimensions in profile names; -1: as they stand
};

}  // namespace model

class TplQuery_i {
public:
    explicit TplQuery_i(const char* content) : content(content) {}
    virtual ~TplQuery_i() = default;

    bool Select(int id);  // false: unknown, or an object that this content type does not describe
    int GetId() const { return id; }
    // `arg`: the index or kind that some names take. False: not known, or no value; the output stays. Texts do not convert to numbers.
    bool Get(std::string_view name, int&, int arg = 0) const;
    bool Get(std::string_view name, double&, int arg = 0) const;
    bool Get(std::string_view name, std::string&, int arg = 0) const;
    bool GetUserAttribute(const std::string& name, model::Value_t&) const;
    std::string GetGuid() const;

    model::QueryOptions_s options;

private:
    const char* const content;
    int id = 0;
};

#define CORPA_QUERY(name, content)      \
    class name : public TplQuery_i {    \
    public:                             \
        name() : TplQuery_i(content) {} \
    }
CORPA_QUERY(TplPartQuery_i, "PART");
CORPA_QUERY(TplAssemblyQuery_i, "ASSEMBLY");
CORPA_QUERY(TplCastUnitQuery_i, "CAST_UNIT");
CORPA_QUERY(TplBoltQuery_i, "BOLT");
CORPA_QUERY(TplNutQuery_i, "NUT");
CORPA_QUERY(TplWasherQuery_i, "WASHER");
CORPA_QUERY(TplHoleQuery_i, "HOLE");
CORPA_QUERY(TplStudQuery_i, "STUD");
CORPA_QUERY(TplWeldQuery_i, "WELD");
CORPA_QUERY(TplRebarQuery_i, "REBAR");
CORPA_QUERY(TplMeshQuery_i, "MESH");
CORPA_QUERY(TplStrandQuery_i, "STRAND");
CORPA_QUERY(TplSurfacingQuery_i, "SURFACING");
CORPA_QUERY(TplChamferQuery_i, "CHAMFER");
CORPA_QUERY(TplConnectionQuery_i, "CONNECTION");
CORPA_QUERY(TplLoadQuery_i, "LOAD");
CORPA_QUERY(TplLoadGroupQuery_i, "LOADGROUP");
CORPA_QUERY(TplTaskQuery_i, "TASK");
CORPA_QUERY(TplHierarchicObjectQuery_i, "HIERARCHIC_OBJECT");
CORPA_QUERY(TplGridQuery_i, "GRID");
CORPA_QUERY(TplGridPlaneQuery_i, "GRIDPLANE");
CORPA_QUERY(TplDrawingQuery_i, "DRAWING");
CORPA_QUERY(TplRevisionQuery_i, "REVISION");
CORPA_QUERY(TplProjectQuery_i, "PROJECT");
CORPA_QUERY(TplHistoryQuery_i, "HISTORY");
CORPA_QUERY(TplPourBreakQuery_i, "POUR_BREAK");
CORPA_QUERY(TplReferenceQuery_i, "REFERENCE_OBJECT");
namespace modelInquire {
CORPA_QUERY(miqPourObjectInquire_c, "POUR_OBJECT");
}
#undef CORPA_QUERY

namespace model {

class ObjectInquiry_i {
public:
    bool GetReportValue(int id, const std::string& name, Value_t&);  // for callers that do not know the type
    template <class Q>
    std::unique_ptr<Q> CreateQuery(const QueryOptions_s& options = {}) {
        auto query = std::make_unique<Q>();
        query->options = options;
        return query;
    }
};

}  // namespace model
