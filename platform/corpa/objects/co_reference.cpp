/*
 * Reads and writes the record behind a reference model, a group or an object inside a model; the
 * record's kind tells which. Setters change this object's record and answer false for a value they
 * refuse. Refresh goes further: it stores the record through Modify and then has the model renew
 * its references. Sub-objects are not kept here but looked up in the database by who refers to
 * this id.
 */
#include "corpa/objects/co_reference.h"

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/co_visitor.h"

using namespace model;
using namespace model::objects;

rmReferenceObjectAggregate_c::rmReferenceObjectAggregate_c(int kind) { Record().kind = kind; }

// Any kind but model and group, REFERENCE_CONTENT among them, goes to the visit for an object
// inside a model.
bool rmReferenceObjectAggregate_c::Accept(coVisitor_c& visitor) {
    switch (Record().kind) {
        case REFERENCE_MODEL: return visitor.VisitReferenceModel(this);
        case REFERENCE_GROUP: return visitor.VisitReferenceAggregate(this);
        default: return visitor.VisitReferenceModelObject(this);
    }
}

bool rmReferenceObjectAggregate_c::SetPoints(const std::vector<Vector_c>& points) {
    if (points.size() != 1) return false;
    Record().p = points[0];
    return true;
}

std::vector<Vector_c> rmReferenceObjectAggregate_c::GetPoints() const { return {Record().p}; }

bool rmReferenceObjectAggregate_c::SetFileName(const std::string& file) {
    Record().file = file;
    return true;
}

std::string rmReferenceObjectAggregate_c::GetFileName() const { return Record().file; }
bool rmReferenceObjectAggregate_c::SetScale(double scale) {
    // Put as a negation so that NaN is refused along with zero and negative scales.
    if (!(scale > 0)) return false;
    Record().scale = scale;
    return true;
}
double rmReferenceObjectAggregate_c::GetScale() const { return Record().scale; }
bool rmReferenceObjectAggregate_c::SetDisplayState(int state) {
    if (!(state == 1 || state == 3)) return false;
    Record().display = state;
    return true;
}
int rmReferenceObjectAggregate_c::GetDisplayState() const { return Record().display; }

bool rmReferenceObjectAggregate_c::SetText(int n, const std::string& text) {
    if (!(n >= 1 && n <= 3)) return false;
    Record().texts[n - 1] = text;
    return true;
}

std::string rmReferenceObjectAggregate_c::GetText(int n) const { return n >= 1 && n <= 3 ? Record().texts[n - 1] : std::string(); }

int rmReferenceObjectAggregate_c::GetReferenceModel() const { return Record().model; }

// Referrers gives the candidates; those that name this id neither as their model nor as their
// parent are dropped.
Ids_t rmReferenceObjectAggregate_c::GetSubObjects() const {
    Ids_t found;
    for (const int id : store::Db().Referrers(GetId(), DB_FOREIGN_OBJECT))  // of a model everything in it, of a group its members
        if (const db_reference_s* object = read<db_reference_s>(id); object && (object->model == GetId() || object->parent == GetId()))
            found.push_back(id);
    return found;
}

bool rmReferenceObjectAggregate_c::IsSubdivided() const { return !GetSubObjects().empty(); }

void rmReferenceObjectAggregate_c::SetRefreshText(const std::string& text) { refreshText = text; }
bool rmReferenceObjectAggregate_c::PrepareReload() { return find(GetId()) && Record().kind == REFERENCE_MODEL && !Record().file.empty(); }

// An empty text falls back on the one left by SetRefreshText. Texts past the third are ignored,
// and a shorter list leaves the rest as they were. The record is stored before the model renews
// its references; if Modify fails, that step is skipped, but this object keeps the new values.
bool rmReferenceObjectAggregate_c::Refresh(const std::string& text, const std::vector<std::string>& texts) {
    if (!PrepareReload()) return false;
    Record().revision = text.empty() ? refreshText : text;
    for (size_t i = 0; i < texts.size() && i < 3; ++i) Record().texts[i] = texts[i];
    if (!Modify()) return false;
    Model_i::Get()->RefreshReferences();
    return true;
}

int rmReferenceObjectAggregate_c::SetInput(int, const std::vector<Vector_c>& points) { return SetPoints(points); }
