#include "model/operations/inquiry.h"

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "fundora/log.h"
#include "reports/inquiry/inquiry_dialog.h"
#include "reports/inquiry/kind_reports.h"
#include "reports/inquiry/object_inquiry.h"

int InquireObject(int object, int sub) {
    if (models().dbGetObjectType(object) == DB_SKETCH_ITEM) return io_inquire_sketch_item(object), 0;
    db_object_s record;
    record.id = object;
    if (std::unique_ptr<productmodel::DbStructCrud_i>(productmodel::CrudObject_c::CreateDbStructCrud())->Read(record))
        return io_display_inquire_object_dialog(&record, sub);
    logPrintf(1, "Inquiry: the model has no object %d\n", object);
    io_clear_inquire_dialog();
    return 0;
}
