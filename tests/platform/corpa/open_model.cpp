/*
 * Opens, saves and closes models for the tests and puts simple parts into them. The functions
 * share the current Model_i and the job name, so one model is open at a time and the store calls
 * refer to that one. OpenModel creates its model on construction, and its destructor calls
 * closeModel.
 */
#include "platform/corpa/open_model.h"

#include <gtest/gtest.h>

#include "corpa/records/part.h"
#include "fundora/directory.h"
#include "platform/corpa/store_content.h"
#include "platform/indexa/catalog_fixture.h"

using namespace model;

bool openModel(const std::string& path, bool create, int* errorBits) {
    // The job name has to be set before opening; if that fails, the former name is put back.
    const JobName_s before = db_get_jobname();
    db_initjobname(path);
    Model_i* const m = Model_i::Get();
    m->BeginOpen();
    m->PrepareOpen();
    int bits = 0;
    const bool opened = m->OpenDatabase({.path = path, .kind = create}, errorBits ? *errorBits : bits) == OPEN_DONE;
    if (opened && create) m->SetUpNewModel();
    if (opened)
        m->EndOpen();
    else
        db_set_jobname(before.folder, before.name);
    m->FinishOpenAttempt();
    return opened;
}

void closeModel() {
    Model_i* const m = Model_i::Get();
    m->PrepareClose();
    m->CloseModelData();
    m->ResetViewData();
    m->CloseDatabase({});
    db_set_jobname("", "");
}

bool saveModel() {
    Model_i::Get()->PrepareSave();
    return Model_i::Get()->SaveModel(false)->Commit();
}

OpenModel::OpenModel(const std::string& name) : folder(temporary / name), path(folder + "/" + name + ".db1") {
    // The options are registered by address and outlive each OpenModel, hence static.
    static OptionTable_c options;
    options.values["QZ_PROFDB"] = runFolder() + "/catalogs/";
    ::catalogs::options::SetInstance(&options);
    EXPECT_TRUE(openModel(path, true));
}

int addPart(const std::string& name, const std::string& profile, Vector_c start, Vector_c end) {
    store::Store_c& database = store::Db();
    db_part_s part;
    // Lets one loop fill both point ids, start first and then end.
    int* ends[] = {&part.start, &part.end};
    for (int i = 0; i < 2; ++i) {
        db_point_s point;
        point.kind = 3;
        point.p = i ? end : start;
        *ends[i] = database.Insert(point);
    }
    part.name = name;
    part.profile = profile;
    part.material = "S235JR";
    return database.Insert(part);
}

std::string modelContent() { return contentOf(store::Db(store::DB_MODEL)) + contentOf(store::Db(store::DB_LIBRARY)); }
