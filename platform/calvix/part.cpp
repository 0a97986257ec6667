/*
 * Finds the record of a part in an analysis model, decodes the numbers of picked sub-objects, and
 * passes the values of nodes and node links between callers and their records. The getters copy
 * into the caller's variables and the setters overwrite what the record holds. The return value
 * matters for frames that may be missing, for links with equal ends, and for lookups that find
 * nothing.
 */
#include "calvix/part.h"

#include "corpa/store/store.h"

namespace {

// Anything but exactly three points counts as no frame, and p then stays as it was.
bool frameOf(const std::vector<Vector_c>& frame, Vector_c (&p)[3]) {
    if (frame.size() != 3) return false;
    std::copy(frame.begin(), frame.end(), p);
    return true;
}

}  // namespace

// One physical part can have a record in several analysis models, so its referrers are searched
// for the one that matches both ids. If none does, nothing gets selected here and the result is
// false.
bool coAnalysisPart_c::Select(int analysisModel, int physicalPart) {
    const model::store::Store_c& db = model::store::Db(model::store::DB_MODEL);
    for (const int id : db.Referrers(physicalPart, DB_ANALYSIS_PART)) {
        const auto* found = db.Get<db_analysis_part_s>(id);
        if (found && found->part == physicalPart && found->analysisModel == analysisModel) return Select(id);
    }
    return false;
}

// Sub-objects are numbered from 1001 on: nodes of bars in thousands 1, nodes of areas 2, edges of areas 3; then i * 20 + j.
bool coAnalysisPart_c::GetElement(int sub, int& kind, int& i, int& j) const {
    if (sub < 1001 || sub > 3999) return false;
    // For example 2047 gives kind 2, and 47 - 1 = 46 gives i = 2 and j = 6. With j from 0 to 19,
    // an i can have at most 20 sub-objects.
    kind = sub / 1000;
    i = (sub % 1000 - 1) / 20;
    j = (sub % 1000 - 1) % 20;
    return true;
}

bool coAnalysisNode_c::GetFrame(Vector_c (&p)[3]) const { return frameOf(Record().frame, p); }

bool coAnalysisNode_c::SetFrame(const Vector_c (&p)[3]) {
    Record().frame.assign(p, p + 3);
    return true;
}

bool coAnalysisNode_c::GetLabel(AnalysisLabel_c& label) const {
    label = Record().nodeLabel;
    return true;
}

bool coAnalysisNode_c::SetLabel(const AnalysisLabel_c& label) {
    Record().nodeLabel = label;
    return true;
}

bool coAnalysisNode_c::GetPosition(Vector_c& position) const {
    position = Record().position;
    return true;
}

bool coAnalysisNode_c::SetPosition(const Vector_c& position) {
    Record().position = position;
    return true;
}

bool coAnalysisNode_c::GetSupport(Restraint_s& support) const {
    support = Record().support;
    return true;
}

bool coAnalysisNode_c::SetSupport(const Restraint_s& support) {
    Record().support = support;
    return true;
}

bool coAnalysisNodeLink_c::GetFrame(Vector_c (&p)[3]) const { return frameOf(Record().frame, p); }

bool coAnalysisNodeLink_c::SetFrame(const Vector_c (&p)[3]) {
    Record().frame.assign(p, p + 3);
    return true;
}

bool coAnalysisNodeLink_c::GetNodes(int& a, int& b) const {
    a = Record().a;
    b = Record().b;
    return true;
}

bool coAnalysisNodeLink_c::SetNodes(int a, int b) {
    // A link needs two different nodes; otherwise the record keeps the ones it had.
    if (a == b) return false;
    Record().a = a;
    Record().b = b;
    return true;
}

bool coAnalysisNodeLink_c::GetReleases(Restraint_s& a, Restraint_s& b, bool& user) const {
    a = Record().releaseA;
    b = Record().releaseB;
    user = Record().hasReleases;
    return true;
}

bool coAnalysisNodeLink_c::SetReleases(const Restraint_s& a, const Restraint_s& b, bool user) {
    Record().releaseA = a;
    Record().releaseB = b;
    Record().hasReleases = user;
    return true;
}

bool coAnalysisNodeLink_c::GetLocalY(Vector_c& y) const {
    y = Record().localY;
    return true;
}

bool coAnalysisNodeLink_c::SetLocalY(const Vector_c& y) {
    Record().localY = y;
    return true;
}
