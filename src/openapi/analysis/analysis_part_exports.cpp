/*
 * Translates analysis parts between the database record and the flat record of the clients, and
 * serves selecting, inserting, modifying and deleting them. write fills the client's record and
 * read takes it back; the two mirror each other, so a field added to one mostly needs its line in
 * the other. Each handler works on a fresh coAnalysisPart_c, which is loaded by Select or filled
 * by read before the model gets it. Profile and material are special: clients see the inherited
 * value, but it is not stored as the part's own.
 */
#include "openapi/analysis/analysis_part_exports.h"

#include "corpa/records/part.h"

namespace {

using Model_t = analysis::AnalysisModel_i;
using Part_t = db_analysis_part_s;

// The record has one offset per end, while the part keeps the x component apart, in
// longitudinalOffset. It is passed in as along here, and readEnd splits it off again: an offset of
// {50, 10, 0} puts 50 into along, 10 and 0 into y and z, and leaves the x of the end condition as
// it was.
void writeEnd(const db_end_condition_s& from, double along, dotAdEndCondition_t& to) {
    to.isSupport = from.kind;
    dotAdWrite(to.connection, from.connection);
    dotAdWrite(to.support, from.support);
    to.x = from.x;
    to.y = from.y;
    to.z = from.z;
    to.offsetType = from.offsetType;
    to.offset = {along, from.offset.y, from.offset.z};
}
void readEnd(const dotAdEndCondition_t& from, db_end_condition_s& to, double& along) {
    to.kind = from.isSupport != 0;
    to.connection = dotAdRead(from.connection);
    to.support = dotAdRead(from.support);
    to.x = from.x;
    to.y = from.y;
    to.z = from.z;
    to.offsetType = from.offsetType;
    to.offset = {to.offset.x, from.offset.y, from.offset.z};
    along = from.offset.x;
}

// Without a profile or material of its own an analysis part follows the part of the building. Clients see what counts, and writing that
// back must not fix it.
struct Inherited_s {
    std::string profile, material;
    explicit Inherited_s(int part) {
        // If the building part can't be read, both texts stay empty and there is nothing to
        // inherit.
        if (db_part_s physical; models().ReadObjectRecord(part, DB_PART, physical)) {
            profile = physical.profile;
            material = physical.material;
        }
    }
    static std::string Shown(const std::string& own, const std::string& inherited) { return own.empty() ? inherited : own; }
    template <size_t N>
    static std::string Own(const char (&field)[N], const std::string& inherited) {
        // The inherited text is cut as it was for the record before the two are compared. In a
        // field of 80, a name of 100 letters comes back with 79; compared with the full name it
        // would look like a new one and be stored. It follows that a client who sends exactly the
        // inherited name gets inheritance, not a fixed value.
        const std::string given = dotRead(field);
        return given == tools::CutUtf8(inherited, N - 1) ? "" : given;
    }
};

// model may be null, since selectPart can find a part by its id alone. The material record is then
// cleared with hasMaterial 0, and the design code is empty.
void write(Model_t* model, int id, const Part_t& part, dotAdPartRecord& r) {
    const Inherited_s inherited(part.part);
    r.head.object = {id, 0, {}};
    r.part = {part.part, 0, {}};
    dotWrite(r.text, part.text);
    r.isAnalysed = part.analysisType != ANALYSIS_IGNORED;
    r.type = part.analysisType;
    r.materialRecord = {};
    const std::string material = Inherited_s::Shown(part.material, inherited.material);
    r.hasMaterial = model && dotAdFillMaterialRecord(*model, material, r.materialRecord);
    dotWrite(r.section.name, Inherited_s::Shown(part.profile, inherited.profile));
    dotWrite(r.section2.name, part.profile2);
    // The record has room for three points; places beyond the part's own points get a default
    // vector.
    for (size_t i = 0; i < 3; ++i) r.points[i] = i < part.points.size() ? part.points[i] : Vector_c();
    r.vectorA = part.vectorA;
    r.valueB = part.valueB;
    r.vectorB = part.vectorB;
    r.analysisClass = part.analysisClass;
    r.builtUpMode = part.builtUpMode;
    dotWrite(r.designGroup, part.designGroup);
    const db_composite_s& c = part.composite;
    r.isComposite = c.on;
    r.compositeKind = c.kind;
    r.slabThickness = c.slabThickness;
    r.widthDivisor = c.divisor;
    dotWrite(r.compositeMaterial, c.material);
    r.leftMode = c.leftMode;
    r.leftWidth = c.leftWidth;
    r.rightMode = c.rightMode;
    r.rightWidth = c.rightWidth;
    r.loadSpanning = part.loadSpanning;
    r.primaryAxis = part.primaryAxis;
    r.selfWeight = part.selfWeight;
    // The counts tell the true size even when the lists hold only the first dotAdListSize groups,
    // so a client must not index by the count alone.
    r.loadGroupCount = r.loadFactorCount = int(part.loadGeneration.size());
    size_t i = 0;
    for (const auto& [group, factor] : part.loadGeneration)
        if (i < dotAdListSize) {
            r.loadGroups[i] = group;
            r.loadFactors[i++] = factor;
        }
    r.fixedSupports = part.fixedSupports;
    r.hasLoadPartNames = part.loadPartNamesOn;
    dotWrite(r.loadPartNames, part.loadPartNames);
    r.memberAxis = part.memberAxis;
    r.axisOffset = part.axisOffset;
    r.keepAxis = part.keepAxis;
    r.modifierX = part.axisModifiers[0].code;
    r.coordinateX = part.axisModifiers[0].coordinate;
    r.modifierY = {part.axisModifiers[1].code, 0, part.axisModifiers[1].coordinate};
    r.modifierZ = {part.axisModifiers[2].code, 0, part.axisModifiers[2].coordinate};
    r.longitudinalOffset = part.longitudinalMode;
    writeEnd(part.start, part.longitudinalOffset[0], r.start);
    writeEnd(part.end, part.longitudinalOffset[1], r.end);
    r.curvedMode = part.curvedMode;
    r.splitCount = part.splitCount;
    r.distanceCount = dotAdWriteList(part.splitDistances, r.splitDistances);
    r.barStart = part.barStart;
    r.memberStart = part.memberStart;
    r.areaStart = part.areaStart;
    r.elementType = part.elementType;
    r.elementSizes[0] = part.elementSizes[0];
    r.elementSizes[1] = part.elementSizes[1];
    // The third size is a separate field in the part: the element size at holes.
    r.elementSizes[2] = part.elementSizeAtHoles;
    r.rotationXY = part.rotationXY;
    r.isSimpleArea = part.simpleArea;
    r.holeLimit = part.holeLimit;
    dotWrite(r.diaphragmFilter, part.diaphragmFilter);
    r.designCode = {};
    if (model) dotAdGetMaterialDesignCode(*model, material, r.designCode);
    r.valueC = int(part.valueC);
    r.valueD = int(part.valueD);
    r.connectivityTolerance = part.connectivityTolerance;
}

void read(const dotAdPartRecord& r, Part_t& part) {
    // Needs part.part to be set already, or the wrong inherited values are compared. Select loads
    // it for a change, and insertPart sets it before this call.
    const Inherited_s inherited(part.part);
    part.analysisType = r.type;
    part.material = Inherited_s::Own(r.materialRecord.name, inherited.material);
    part.profile = Inherited_s::Own(r.section.name, inherited.profile);
    part.profile2 = dotRead(r.section2.name);
    part.points.assign(r.points, r.points + 3);
    part.vectorA = r.vectorA;
    part.valueB = r.valueB;
    part.vectorB = r.vectorB;
    part.analysisClass = r.analysisClass;
    part.builtUpMode = r.builtUpMode;
    part.designGroup = dotRead(r.designGroup);
    part.composite = {r.isComposite != 0, r.compositeKind, dotRead(r.compositeMaterial),
                      r.slabThickness,    r.leftMode,      r.leftWidth,
                      r.rightMode,        r.rightWidth,    r.widthDivisor};
    part.loadSpanning = r.loadSpanning;
    part.primaryAxis = r.primaryAxis;
    part.selfWeight = r.selfWeight;
    std::map<int, double> generation;
    // The count comes from the client and is clamped, so a negative one reads nothing and a large
    // one stops at the end of the lists. If a group is given twice, the last factor wins: 7 with
    // 1.0 and 7 with 0.5 leave 0.5.
    for (int i = 0; i < std::clamp<int>(r.loadFactorCount, 0, dotAdListSize); ++i) generation[r.loadGroups[i]] = r.loadFactors[i];
    // A full list may mean that write left groups out; those after the first dotAdListSize are
    // added again. If the size were 2 and the part had groups 1, 2 and 3, the client would see 1
    // and 2, and 3 returns here. insert does not replace a group that the client sent. This must
    // happen before the old map is overwritten below.
    if (generation.size() == dotAdListSize && part.loadGeneration.size() > dotAdListSize)  // what had no place in the record
        generation.insert(std::next(part.loadGeneration.begin(), dotAdListSize), part.loadGeneration.end());
    part.loadGeneration = std::move(generation);
    part.fixedSupports = r.fixedSupports;
    part.loadPartNamesOn = r.hasLoadPartNames;
    part.loadPartNames = dotRead(r.loadPartNames);
    part.memberAxis = r.memberAxis;
    part.axisOffset = r.axisOffset;
    part.keepAxis = r.keepAxis;
    part.axisModifiers = {db_axis_modifier_s{r.modifierX, r.coordinateX},
                          {r.modifierY.code, r.modifierY.coordinate},
                          {r.modifierZ.code, r.modifierZ.coordinate}};
    part.longitudinalMode = r.longitudinalOffset;
    readEnd(r.start, part.start, part.longitudinalOffset[0]);
    readEnd(r.end, part.end, part.longitudinalOffset[1]);
    part.curvedMode = r.curvedMode;
    part.splitCount = r.splitCount;
    dotAdReadList(part.splitDistances, r.splitDistances, r.distanceCount);
    part.barStart = r.barStart;
    part.memberStart = r.memberStart;
    part.areaStart = r.areaStart;
    part.elementType = r.elementType;
    part.elementSizes = {r.elementSizes[0], r.elementSizes[1]};
    part.elementSizeAtHoles = r.elementSizes[2];
    part.rotationXY = r.rotationXY;
    part.simpleArea = r.isSimpleArea;
    part.holeLimit = r.holeLimit;
    part.diaphragmFilter = dotRead(r.diaphragmFilter);
    part.valueC = r.valueC;
    part.valueD = r.valueD;
    // Only two values are stored: 0 stays 0, and anything else, such as 5, becomes -1.
    part.connectivityTolerance = r.connectivityTolerance == 0 ? 0 : -1;
}

// Tries three ways in turn: the part's own id, the building part within the named model, and, for
// the name dotAdPartDefaults, the same search again after defaults were created. With object id 0
// and part id 42 under that name, the second search fails the first time, CreateDefaultsFor(42)
// runs, and isFound looks once more.
int selectPart(dotAdPartRecord& r) {
    Model_t* const model = dotAdGetAnalysisModel(r.head.modelName);
    const std::unique_ptr<coAnalysisPart_c> part = analysis::Analysis_i::Get()->NewPart();
    const auto isFound = [&] { return r.part.id > 0 && model && part->Select(model->GetId(), r.part.id); };
    if (!(r.head.object.id > 0 && part->Select(r.head.object.id)) && !isFound() &&
        !(dotRead(r.head.modelName) == dotAdPartDefaults && model && model->CreateDefaultsFor(r.part.id) && isFound()))
        return 0;
    write(model, part->GetId(), part->Record(), r);
    return 1;
}

int insertPart(Model_t& model, dotAdPartRecord& r) {
    const std::unique_ptr<coAnalysisPart_c> part = analysis::Analysis_i::Get()->NewPart();
    part->Record().part = r.part.id;
    read(r, part->Record());
    if (!model.InsertPart(*part)) return 0;
    // The ids are known only after the insertion, so they go back to the client here.
    r.head.object = {part->GetId(), 0, {}};
    r.part = {part->GetPhysicalPart(), 0, {}};
    return 1;
}

int modifyPart(Model_t& model, dotAdPartRecord& r) {  // what the record does not have stays as it is
    const std::unique_ptr<coAnalysisPart_c> part = analysis::Analysis_i::Get()->NewPart();
    // Loads the stored part by its own id; r.part is not consulted. read then writes over the
    // loaded record.
    if (!part->Select(r.head.object.id)) return 0;
    read(r, part->Record());
    return model.ModifyPart(*part);
}

int deletePart(Model_t& model, dotAdPartRecord& r) {
    const std::unique_ptr<coAnalysisPart_c> part = analysis::Analysis_i::Get()->NewPart();
    return part->Select(r.head.object.id) && model.DeletePart(*part);
}

}  // namespace

// Goes through dotAdServe, unlike the three below, because a part can be selected by its id
// without a model.
int DotAnalysisExportSelectAnalysisPart(dotAdPartRecord* record) { return dotAdServe(selectPart, record); }
int DotAnalysisExportInsertAnalysisPart(dotAdPartRecord* record) { return dotAdServeModel(insertPart, record); }
int DotAnalysisExportModifyAnalysisPart(dotAdPartRecord* record) { return dotAdServeModel(modifyPart, record); }
int DotAnalysisExportDeleteAnalysisPart(dotAdPartRecord* record) { return dotAdServeModel(deletePart, record); }
