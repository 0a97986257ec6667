#pragma once

// The component objects of analysis: a part of the building as one analysis model sees it, nodes, links between nodes.

#include <map>
#include <set>
#include <string>
#include <vector>

#include "calvix/objects.h"
#include "calvix/records.h"
#include "corpa/objects/co_object.h"

#define ANALYSIS_VALUE(Name, member)                                    \
    auto Get##Name() const { return Record().member; }                  \
    bool Set##Name(const decltype(db_analysis_part_s::member)& value) { \
        Record().member = value;                                        \
        return true;                                                    \
    }

class coAnalysisPart_c : public coRecordObject_c<db_analysis_part_s> {
public:
    bool Accept(coVisitor_c&) override;
    using coCommonObject_c::Select;
    bool Select(int analysisModel, int physicalPart);
    int GetPhysicalPart() const { return Record().part; }
    int GetPartId() const { return Record().part; }
    int GetModelId() const { return Record().analysisModel; }
    bool GetElement(int sub, int& kind, int& i, int& j) const;  // what was picked; kind 1 node of a bar, 2 of an area, 3 edge of an area

    ANALYSIS_VALUE(AnalysisType, analysisType)
    ANALYSIS_VALUE(AnalysisClass, analysisClass)
    ANALYSIS_VALUE(DesignGroup, designGroup)
    ANALYSIS_VALUE(Composite, composite)
    ANALYSIS_VALUE(CurvedMode, curvedMode)
    ANALYSIS_VALUE(Profile, profile)  // empty: the physical part's, also of the material
    ANALYSIS_VALUE(Material, material)
    ANALYSIS_VALUE(Text, text)
    ANALYSIS_VALUE(Points, points)
    ANALYSIS_VALUE(DesignValues, designValues)
};
#undef ANALYSIS_VALUE

class coAnalysisNode_c : public coRecordObject_c<db_analysis_node_s> {
public:
    bool Accept(coVisitor_c&) override;
    bool GetFrame(Vector_c (&p)[3]) const;  // origin, x point, y point, of which only the directions count; false: none
    bool SetFrame(const Vector_c (&p)[3]);
    int GetModelId() const { return Record().analysisModel; }
    bool GetLabel(AnalysisLabel_c&) const;
    bool SetLabel(const AnalysisLabel_c&);
    bool GetPosition(Vector_c&) const;
    bool SetPosition(const Vector_c&);
    bool GetSupport(Restraint_s&) const;
    bool SetSupport(const Restraint_s&);
    bool IsUserNode() const { return Record().user; }  // only these can be deleted
    bool SetUserNode(bool on) {
        Record().user = on;
        return true;
    }
    bool IsSupported() const { return Record().supported; }  // by hand
    bool SetSupported(bool on) {
        Record().supported = on;
        return true;
    }
};

class coAnalysisNodeLink_c : public coRecordObject_c<db_analysis_nodelink_s> {
public:
    bool Accept(coVisitor_c&) override;
    bool GetFrame(Vector_c (&p)[3]) const;
    bool SetFrame(const Vector_c (&p)[3]);
    int GetModelId() const { return Record().analysisModel; }
    bool GetNodes(int& a, int& b) const;
    bool SetNodes(int a, int b);
    bool GetReleases(Restraint_s& a, Restraint_s& b, bool& user) const;
    bool SetReleases(const Restraint_s& a, const Restraint_s& b, bool user);
    bool GetLocalY(Vector_c&) const;
    bool SetLocalY(const Vector_c&);
    bool IsUserLink() const { return Record().user; }
    bool SetUserLink(bool on) {
        Record().user = on;
        return true;
    }
    const Ids_t& GetRelated() const { return Record().parts; }  // parts that it joins
};
