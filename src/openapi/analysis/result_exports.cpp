#include "openapi/analysis/result_exports.h"

#include "analysis/manager/analysis_results.h"
#include "analysis/manager/model_manager.h"
#include "geometry/segments.h"

namespace {

using Record_t = dotAdResultRecord;

analysis::Analysis_i& library() { return *analysis::Analysis_i::Get(); }

struct Line_s {  // of a member; a node is one place
    Vector_c a, b;
    Vector_c At(double place) const { return a + (b - a) * place; }
    double PlaceOf(const Vector_c& p) const { return geometry::PlaceOnSegment(p, a, b); }
};
Line_s lineOf(int object) {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    const std::vector<Vector_c> points = model ? model->GetMemberPoints(object) : std::vector<Vector_c>();
    if (points.size() == 2) return {points[0], points[1]};
    Vector_c p;
    if (model) model->GetNodePosition(object, p);
    return {p, p};
}

const char* unitOf(int type) {
    if (type <= DOT_AD_SHEAR_Z || (type >= DOT_AD_REACTION_X && type < DOT_AD_REACTION_X + 3)) return "N";
    if (type <= DOT_AD_BENDING_Z || type >= DOT_AD_REACTION_X) return "Nmm";
    if (type >= DOT_AD_MOVED_X && type < DOT_AD_MOVED_X + 6) return type < DOT_AD_MOVED_X + 3 ? "mm" : "rad";
    return "";
}

Result_s read(const Record_t& r) {
    Result_s wanted;
    wanted.type = r.objectKind;
    wanted.object = r.object;
    wanted.loadCase = r.loadCase;
    wanted.valueType = r.valueType;
    return wanted;
}

int getPositions(Record_t& r) {
    Result_s wanted = read(r);
    std::vector<double> places;
    const Line_s line = lineOf(r.object);
    r.positionCount = library().GetResultPositions(wanted, places, std::size(r.x));
    for (size_t i = 0; i < places.size(); ++i) {
        const Vector_c p = line.At(places[i]);
        r.x[i] = p.x;
        r.y[i] = p.y;
        r.z[i] = p.z;
    }
    return r.positionCount > 0;
}

int insert(Record_t& r) {
    if (!analysisBeginResultTransfer()) return 0;
    const int isDone = library().InsertResult(r.objectKind, r.object, "", r.loadCase, lineOf(r.object).PlaceOf(r.at), r.at.x, r.at.y,
                                              r.at.z, r.valueType, r.value);
    library().CloseTransfer();
    return isDone;
}

int query(Record_t& r) {
    Result_s wanted = read(r);
    const Line_s line = lineOf(r.object);
    wanted.position = line.PlaceOf(r.at);
    if (!library().QueryResult(wanted)) return 0;
    const Vector_c at = line.At(wanted.position);
    if (r.tolerance > 0 && geometry::Distance(at, r.at) > r.tolerance) return 0;
    r.loadCase = wanted.loadCase;
    r.valueType = wanted.valueType;
    r.at = at;
    r.value = wanted.value;
    dotWrite(r.unit, unitOf(r.valueType));
    return 1;
}

}  // namespace

int DotExportDeleteAnalysisResults(Record_t* record) {
    return dotAdServe([](Record_t& r) { return library().DeleteResults(library().GetActiveModel(), r.object); }, record);
}
int DotExportGetAnalysisResultPositions(Record_t* record) { return dotAdServe(getPositions, record); }
int DotExportInsertAnalysisResult(Record_t* record) { return dotAdServe(insert, record); }
int DotExportQueryAnalysisResult(Record_t* record) { return dotAdServe(query, record); }
