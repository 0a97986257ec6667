/*
 * Answers the requests of the catalogs by passing them to the message functions, the object
 * creator and the model library. The overrides keep no data: the current database and the edit
 * context that some of them read and set belong to the model library and are shared with all its
 * other users. The numbered operations carry the numbers of the catalogs' interface, where the
 * name says nothing and the function called says what happens.
 */
#pragma once

// What the catalogs ask of the system and, through it, of the model library.

#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "commands/kit/definition_files.h"
#include "corpa/model/model.h"
#include "corpa/objects/co_creator.h"
#include "indexa/callbacks.h"
#include "view/selection/filter_values.h"

class ProfileCatalogsCB_c final : public catalogs::ProfileCatalogsCB_i {
    using Text_t = const std::string&;

public:
    void ShowInfo(Text_t group, Text_t key) override { msgShowInfo(group, key); }
    void ShowPromptText(Text_t group, Text_t key, Text_t argument) override { msgShowPromptText(group, key, argument); }
    // Does the same as ShowPromptText; both are needed because the interface has both.
    void ShowPromptText2(Text_t group, Text_t key, Text_t argument) override { msgShowPromptText(group, key, argument); }
    void ShowNumberedPrompt(int number) override { msgShowNumberedPrompt(number); }
    // The interface knows only error or no error: true gives a prompt with the bell, false a plain
    // information text.
    void ShowMessageByKey(Text_t group, Text_t key, bool error) override { msgShowByMode(group, key, error ? msgPromptAndBell : msgInfo); }
    void ShowMessageDialog(Text_t group, Text_t key) override { msgShowMessageDialog(group, key); }
    void ShowMessage1Dialog(Text_t group, Text_t key, Text_t argument, int kind) override {
        msgShowMessage1Dialog(group, key, argument, kind);
    }
    std::string GetLabelText(Text_t key) override { return kit_das_getstring(key.c_str()); }
    bool ReadAilFile(Text_t path) override { return kit_read_ail_file(path.c_str()); }
    // The third argument is fixed here, so the catalogs cannot choose it.
    void SplitFilterValues(Text_t text, std::vector<std::string>& values) override { sel_split_filter_values(text, values, true); }

    // Unlike the functions of co_creator.h, this does not test for a missing creator, so the model
    // library must have been set up before a catalog asks for objects.
    coCommonObject_c* CoCreatorOp01(Text_t name) override { return model::GetCoCreatorInterface()->CreateTypeServer(name); }
    coCommonObject_c* CoCreatorOp34(Text_t name) override { return model::GetCoCreatorInterface()->CreateByName(name); }
    void* GetStructuralModelRecord(void* result) override { return result; }  // the catalogs keep nothing there

    bool ModelOp01() override { return models().IsModelOpen(); }
    // The second number is ignored: whatever the catalogs pass, GetText is called with 50.
    std::string ModelOp02With50(int id, int) override { return models().GetText(id, 50); }
    std::string ModelOp03(Text_t profile) override { return models().ProfileToInternal(profile); }
    std::string ModelOp04(Text_t profile) override { return models().ProfileToCurrent(profile); }
    std::string ModelOp05(Text_t profile) override { return models().ConvertProfileName(profile); }
    bool ModelOp06(int id) override { return models().IsKnownObject(id); }
    int ModelOp07(int id) override { return models().dbGetObjectType(id); }
    std::string ModelOp08(int id) override { return models().GetGuidText(id); }
    // This changes the current database for everyone, not just for the catalogs. Who switches only
    // for a while should first read the old one with ModelOp10 and set it again afterwards.
    int ModelOp09(int database) override { return models().SetCurrentDatabase(database); }
    int ModelOp10() override { return models().GetCurrentDatabase(); }
    bool ModelOp11(Text_t text, std::vector<double>& values) override { return models().ParseList(text, values); }
    std::string ModelOp12(std::span<const double> values) override { return models().FormatList(values); }
    int ModelOp13(Text_t guid) override { return models().GetObjectByGuid(guid); }
    int ModelOp15() override { return models().GetEditContext(); }
    // The edit context is shared in the same way; ModelOp15 reads it.
    int ModelOp16(int context) override { return models().SetEditContext(context); }
    geoTransformation_t ModelOp18(int plane) override { return models().GetPlaneTransformation(plane); }
    int ModelOp19() override { return models().NextObjectId(); }
    bool ModelOp20(const char* comment) override { return models().CommitChanges(comment); }
    int ModelOp21(int id) override { return models().GetPhaseOfObject(id); }
    int ModelOp22() override { return models().GetCurrentSketch(); }
};
