#include "openapi/analysis/section_exports.h"

namespace {

using Model_t = analysis::AnalysisModel_i;

std::vector<vamSubSection_t>& waitingPieces() {  // for the next cross section
    static std::vector<vamSubSection_t> pieces;
    return pieces;
}

int selectCrossSection(Model_t& model, dotAdCrossSectionRecord& r) {
    std::string name = dotRead(r.name);
    if (name.empty()) name = model.GetCrossSectionName(r.head.object.id);
    if (name.empty()) return 0;
    dotAdCrossSectionRecord found{};
    dotAdFillCrossSectionRecord(model, name, found);
    r.head.object = found.head.object;
    dotWrite(r.name, dotRead(found.name));
    std::ranges::copy(found.values, r.values);
    return 1;
}

int insertCrossSection(Model_t& model, dotAdCrossSectionRecord& r) {
    vamCrossSection_c section;
    section.name = dotRead(r.name);
    section.flag = r.flag;
    std::ranges::copy(r.values, section.values.begin());
    section.parts = std::exchange(waitingPieces(), {});
    const int id = dotAreNumbers(r.values) ? model.InsertCrossSection(section, 1) : 0;
    if (id) r.head.object = {id, 0, {}};
    return id != 0;
}

int insertSubSection(Model_t& model, dotAdSubSectionRecord& r) {
    vamSubSection_t piece;
    if (r.material.id && (piece.material = model.GetMaterialName(r.material.id)).empty()) return 0;
    if (!dotAreNumbers(r.values)) return 0;
    std::ranges::copy(r.values, piece.values.begin());
    piece.kind = r.type;
    piece.flag = r.flag;
    for (int i = 0; i < std::clamp<int>(r.pointCount, 0, dotAdListSize); ++i) piece.outline.push_back(r.points.Get(i));
    waitingPieces().push_back(std::move(piece));
    return 1;
}

int selectSubSection(Model_t& model, dotAdSubSectionRecord& r) {
    vamSubSection_t piece;
    if (!model.GetSubSection(r.head.owner.id, r.head.object.id - 1, piece)) return 0;
    r.type = piece.kind;
    r.zero = 0;
    r.flag = piece.flag;
    r.material = {model.GetMaterialId(piece.material), 0, {}};
    std::ranges::copy(piece.values, r.values);
    r.pointCount = int(piece.outline.size());
    for (size_t i = 0; i < std::min(piece.outline.size(), dotAdListSize); ++i) r.points.Set(i, piece.outline[i]);
    return 1;
}

int selectMaterial(Model_t& model, dotAdMaterialRecord& r) {
    if (!*r.name) return 0;
    dotAdMaterialRecord found{};
    found.head = r.head;
    found.head.object = {};
    dotAdFillMaterialRecord(model, dotRead(r.name), found);
    r = found;
    return 1;
}

}  // namespace

bool dotAdFillMaterialRecord(Model_t& model, const std::string& name, dotAdMaterialRecord& r) {
    Material_s m;
    if (!model.GetMaterial(name, m)) return false;
    r.head.object = {m.id, 0, {}};
    dotWrite(r.name, name);
    r.type = m.type;
    r.density = m.density;
    r.elasticity = m.e;
    r.poisson = m.poisson;
    r.thermal = m.thermal;
    r.strength = m.strength;
    return true;
}

bool dotAdFillCrossSectionRecord(Model_t& model, const std::string& name, dotAdCrossSectionRecord& r) {
    CrossSection_s s;
    if (!model.GetCrossSection(name, s)) return false;
    r.head.object = {s.id, 0, {}};
    dotWrite(r.name, name);
    const double values[] = {s.area, s.Ax, s.Ay, s.Ix, s.Iy, s.Iz, s.Wy, s.Wz, s.Wply, s.Wplz, s.height, s.width, s.cy, s.cz};
    std::ranges::copy(values, r.values);
    return true;
}

void dotAdGetMaterialDesignCode(Model_t& model, const std::string& material, dotAdDesignCode_t& code) {
    Material_s m;
    if (!model.GetMaterial(material, m) || !m.type) return;
    code.code = {model.GetDesignCode(m.type), 0, {}};
    dotWrite(code.name, model.GetDesignCodeName(m.type));
}

int DotAnalysisExportSelectAnalysisCrossSection(dotAdCrossSectionRecord* record) { return dotAdServeModel(selectCrossSection, record); }
int DotAnalysisExportInsertAnalysisCrossSection(dotAdCrossSectionRecord* record) { return dotAdServeModel(insertCrossSection, record); }
int DotAnalysisExportDeleteAnalysisCrossSection(dotAdHead_t* record) {
    return dotAdServe(
        [](dotAdHead_t& head) {
            Model_t* const model = dotAdGetAnalysisModel(head.modelName);
            return model && model->DeleteCrossSection(head.object.id);
        },
        record);
}
int DotAnalysisExportSelectAnalysisSubSection(dotAdSubSectionRecord* record) { return dotAdServeModel(selectSubSection, record); }
int DotAnalysisExportInsertAnalysisSubSection(dotAdSubSectionRecord* record) { return dotAdServeModel(insertSubSection, record); }
int DotAnalysisExportSelectAnalysisMaterial(dotAdMaterialRecord* record) { return dotAdServeModel(selectMaterial, record); }
