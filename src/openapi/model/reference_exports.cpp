/*
 * Creates, changes, reads and refreshes reference models for .NET callers, and tells which object
 * a piece of their files is and what parametric shape it has. The exports at the end run the
 * functions above them through dotServeModel, so these start with a record and an open model and
 * answer 0 for failure. Create and modify share one routine for checking and storing the fields,
 * and load the file's content only once the object is stored. A refresh spans several calls, which
 * gather its texts in two variables that outlive the call. The attribute calls look up a row of
 * the file and bring its lengths and axes into the caller's work plane.
 */
#include "openapi/model/reference_exports.h"

#include "corpa/model/reference_shapes.h"
#include "corpa/objects/co_reference.h"
#include "dialogs/referencemodels/reference_model_services.h"
#include "geometry/current_system.h"
#include "geometry/matrix_math.h"
#include "intakor/reference_file.h"
#include "model/operations/reference_models.h"

namespace {

// The two display states that set writes. In reading, whatever is not 3 counts as visible, so a
// state of 2 comes back as visible too.
constexpr int shown = 1, hidden = 3;

// The numbers are tested before the first setter runs, and an undefined scale fails like a zero or
// negative one. A setter that refuses ends the chain with the earlier values already in the
// object, so the caller must drop the object without Insert or Modify.
bool set(const dotReferenceModel_t& record, rmReferenceObjectAggregate_c& object) {
    std::string file = object.GetFileName();
    // A stored path of 300 bytes reaches the caller cut to 254. If those 254 come back unchanged,
    // the 300 stay; any other text replaces them.
    dotReadInto(file, record.file);
    return dotAreNumbers({&record.position.x, 3}) && dotAreNumbers({&record.scale, 1}) && record.scale > 0 &&
           object.SetPoints({record.position}) && object.SetFileName(file) && object.SetScale(record.scale) &&
           object.SetDisplayState(record.isVisible ? shown : hidden);
}

// --- Reference models ---------------------------------------------------------------------------------------

int create(dotReferenceModel_t& record) {
    rmReferenceObjectAggregate_c object(REFERENCE_MODEL);
    if (!set(record, object)) return 0;
    // The record counts its texts from 0, the object from 1. They are stored here and not in set,
    // because modify leaves them alone.
    for (int i = 0; i < 3; ++i) object.SetText(i + 1, dotRead(record.texts[i]));
    const dotSetObjectLabel label(record.head);
    if (!object.Insert()) return 0;
    model::LoadReference(object.GetId());  // one whose file comes later is there, and empty
    dotReadHead(object, record.head.object);
    return 1;
}

// Refuses locked objects, unknown ids and objects that belong to a reference model themselves. The
// file is read again only when its name changed or the model is subdivided; moving or scaling
// another model loads nothing.
int modify(dotReferenceModel_t& record) {
    const int id = record.head.object.id;
    rmReferenceObjectAggregate_c object;
    if (dotIsObjectLocked(id) || !object.Select(id) || object.GetReferenceModel()) return 0;
    // Must be read before set puts the new name into the object: it is the key for finding the
    // other models of the file and the measure of whether the name changed.
    const std::string before = object.GetFileName();
    // Where pieces of a file are objects of the model, all that show the file read it again.
    Ids_t stale = object.IsSubdivided() ? models().GetReferenceModelsOf(before) : Ids_t();
    if (!set(record, object) || !object.Modify()) return 0;
    // The list may already hold this model, and the count keeps it from being loaded twice. For a
    // model that isn't subdivided the list starts empty, so a new file name loads just this one.
    if (object.GetFileName() != before && !std::ranges::count(stale, id)) stale.push_back(id);
    for (const int one : stale) {
        model::LoadReference(one);
        diaRedrawReferenceModel(one);
    }
    rmuiTellRepresentation({id}, record.isVisible ? rmuiShown : rmuiHidden);
    return 1;
}

int selectModel(dotReferenceModel_t& record) {
    rmReferenceObjectAggregate_c object;
    if (!object.Select(record.head.object.id)) return 0;
    // set stores a single point, so the first one is the position.
    record.position = object.GetPoints()[0];
    dotWrite(record.file, object.GetFileName());
    for (int i = 0; i < 3; ++i) dotWrite(record.texts[i], object.GetText(i + 1));
    record.scale = object.GetScale();
    record.isVisible = object.GetDisplayState() != hidden;
    dotReadHead(object, record.head.object);
    return 1;
}

// What a refresh will say comes in several calls.
std::string pendingText;
// Both are shared by all reference models and keep their content after the refresh was applied.
// Only the beginning call empties them, so each new set of texts has to start with it.
std::vector<std::string> pendingTexts;

// For 25 texts the caller begins with the main text and 10, goes on with 10 and then 5, and
// applies in a fourth call. Only that last one reads the object and the refresh text and touches
// the model.
int refresh(dotReferenceModelRefresh_t& record) {
    enum { Begin, GoOn, Apply };
    if (record.mode == Begin) {
        pendingText = dotRead(record.mainText);
        pendingTexts.clear();
    }
    if (record.mode == Begin || record.mode == GoOn) {
        for (int i = 0; i < std::clamp(record.textCount, 0, 10); ++i) pendingTexts.push_back(dotRead(record.texts[i]));
        return 1;
    }
    const int id = record.object.id;
    rmReferenceObjectAggregate_c object;
    // Modes other than the three end here with 0.
    if (record.mode != Apply || !object.Select(id) || dotIsObjectLocked(id)) return 0;
    object.SetRefreshText(dotRead(record.refreshText));
    if (!object.Refresh(pendingText, pendingTexts) || !model::LoadReference(id)) return 0;
    diaRedrawReferenceModel(id);
    // Written only when the refresh and the loading both succeeded; after a failure the field
    // holds what the caller sent.
    return record.isRefreshed = 1;
}

// --- Objects inside them ------------------------------------------------------------------------------------

int selectObject(dotReferenceModelObject_t& record) {
    const int id = record.head.object.id, piece = record.head.object.second;
    if (!qzAssert(id > 0, "Invalid ID. Reference model probably not subdivided.")) return 0;
    rmReferenceObjectAggregate_c object;
    if (!object.Select(id)) return 0;
    // A piece that is an object names the model that holds it. Zero means that the object is the
    // reference model, so its own id is given.
    record.referenceModel = object.GetReferenceModel() ? object.GetReferenceModel() : id;
    if (model::GetForeignObject(id, piece) >= 0) {
        const int own = piece > 0 ? models().GetSubObject(id, piece) : 0;
        // With id 500 and piece 7, a piece that has an object 612 of its own gives 612 and 0, and
        // one without gives 500 and 7. If 500 is itself an object inside a model, the answer is
        // 500 and 0.
        record.identity[0] = own ? own : id;
        record.identity[1] = own || object.GetReferenceModel() ? 0 : piece;
        std::ranges::fill(record.guid, '\0');
    }
    return 1;
}

bool readRow(const dotReferenceModelObjectAttribute_t& record, Intakor::AttributeTableRow& row) {
    const auto file = models().GetContent(record.referenceModel);
    // Here -1 stands for the model itself as well as for a piece that wasn't found; the next line
    // tells them apart by the piece number.
    const int foreign = record.piece > 0 ? model::GetForeignObject(record.referenceModel, record.piece) : -1;
    return file && (record.piece <= 0 || foreign >= 0) && file->FillRow(foreign, row);
}

int tellType(dotReferenceModelObjectAttribute_t& record) {
    Intakor::AttributeTableRow row;
    if (record.guard || !readRow(record, row)) return 0;
    record.type = row.getParametricObjectType();
    return 1;
}

// Keeps a reference to the record, so it must not outlive the call.
class Filler_c {  // from the file's metres to millimetres in the caller's work plane
public:
    // With a model scale of 0.5 the factor is 500, and 0.3 in the file becomes 150. If the model
    // can't be selected, the factor stays 1000.
    explicit Filler_c(dotReferenceModelObjectAttribute_t& record)
        : record(record), system(model::GetReferenceSystem(record.referenceModel)) {
        rmReferenceObjectAggregate_c object;
        if (object.Select(record.referenceModel)) scale = object.GetScale() * 1000;
    }
    void Place(const Vector_c& location, const Vector_c& first, const Vector_c& second, const std::string& text) {
        record.location = geometry::ToLocal(geometry::TransformPoint(system.toGlobal, location * scale));
        record.firstDirection = Direction(first);
        record.secondDirection = Direction(second);
        dotWrite(record.profile, text);
    }
    // Doesn't apply the factor: a vector that carries a length, such as the extrusion, has to be
    // scaled by whoever passes it.
    Vector_c Direction(const Vector_c& v) const { return geometry::DirectionToLocal(geometry::TransformDirection(system.toGlobal, v)); }
    // Takes a profile type that has an origin, xDir, extrusion, name and Dimensions(). Values from
    // slopesFrom on are angles and stay unscaled: for an L shape with factor 1000, a value of 0.1
    // at place 0 becomes 100, while 0.05 at place 5 stays 0.05. The default of 9 scales them all,
    // and a new type may have at most nine, the places in the record.
    template <typename Profile>
    void Fill(const Profile& profile, int slopesFrom = 9) {
        Place(profile.origin, profile.xDir, profile.extrusion * scale, profile.name);
        const auto values = profile.Dimensions();
        for (int i = 0; i < std::ssize(values); ++i) record.values[i] = values[i] * (i < slopesFrom ? scale : 1);
    }
    double scale = 1000;

private:
    dotReferenceModelObjectAttribute_t& record;
    geoTransformation_t system;
};

// The product texts are written before the shape is looked at, so they are there even when the
// answer is 0 for want of a shape. Places in values that the type doesn't use keep what the caller
// sent.
int fill(dotReferenceModelObjectAttribute_t& record) {
    using namespace Intaka;
    Intakor::AttributeTableRow row;
    if (record.guard || !readRow(record, row)) return 0;
    const Intakor::Product_s product = row.getIFC2X3_Product();
    dotWrite(record.product[0], product.name);
    dotWrite(record.product[1], product.description);
    dotWrite(record.product[2], product.objectType);
    Filler_c filler(record);
    switch (row.getParametricObjectType()) {
        case ATTRIBUTE_C_SHAPE: filler.Fill(row.getIFC2X3_ParametricObject_CShapeProfile()); break;
        case ATTRIBUTE_CIRCLE_HOLLOW: filler.Fill(row.getIFC2X3_ParametricObject_CircleHollowProfile()); break;
        case ATTRIBUTE_CIRCLE: filler.Fill(row.getIFC2X3_ParametricObject_CircleProfile()); break;
        case ATTRIBUTE_ELLIPSE: filler.Fill(row.getIFC2X3_ParametricObject_EllipseProfile()); break;
        case ATTRIBUTE_I_SHAPE: filler.Fill(row.getIFC2X3_ParametricObject_IShapeProfile()); break;
        case ATTRIBUTE_L_SHAPE: filler.Fill(row.getIFC2X3_ParametricObject_LShapeProfile(), 5); break;
        case ATTRIBUTE_RECTANGLE_HOLLOW: filler.Fill(row.getIFC2X3_ParametricObject_RectangleHollowProfile()); break;
        case ATTRIBUTE_RECTANGLE: filler.Fill(row.getIFC2X3_ParametricObject_RectangleProfile()); break;
        case ATTRIBUTE_T_SHAPE: filler.Fill(row.getIFC2X3_ParametricObject_TShapeProfile(), 7); break;
        case ATTRIBUTE_U_SHAPE: filler.Fill(row.getIFC2X3_ParametricObject_UShapeProfile(), 6); break;
        case ATTRIBUTE_Z_SHAPE: filler.Fill(row.getIFC2X3_ParametricObject_ZShapeProfile()); break;
        case ATTRIBUTE_CUSTOM: {
            const auto& profile = row.getParametricObject_CustomProfile();
            filler.Place(profile.origin, profile.xDir, profile.extrusion * filler.scale, profile.name);
            break;
        }
        case ATTRIBUTE_OBB: {
            const auto& box = row.getParametricObject_OBB();
            filler.Place(box.origin, box.xDir, box.yDir, box.name);
            // The extent is turned as one vector, so the three values run along the axes of the
            // work plane and not along those of the box.
            const Vector_c extent = filler.Direction(box.extent * filler.scale);
            record.values[0] = extent.x;
            record.values[1] = extent.y;
            record.values[2] = extent.z;
            break;
        }
        default: return 0;
    }
    return 1;
}

}  // namespace

// The operation has to be handed over right here: dotOperation_t takes the name for the log from
// the function in which the conversion happens.
int dotExportCreateReferenceModel(dotReferenceModel_t* record) { return dotServeModel(create, record); }
int dotExportModifyReferenceModel(dotReferenceModel_t* record) { return dotServeModel(modify, record); }
int dotExportSelectReferenceModel(dotReferenceModel_t* record) { return dotServeModel(selectModel, record); }
int dotExportRefreshReferenceModel(dotReferenceModelRefresh_t* record) { return dotServeModel(refresh, record); }
int dotExportSelectReferenceModelObject(dotReferenceModelObject_t* record) { return dotServeModel(selectObject, record); }
int dotExportCreateReferenceModelObjectAttributeEnumerator(dotReferenceModelObjectAttribute_t* record) {
    return dotServeModel(tellType, record);
}
int dotExportCreateReferenceModelObjectAttribute(dotReferenceModelObjectAttribute_t* record) { return dotServeModel(fill, record); }
