/*
 * Checks the filter expressions of a model by setting them on one filter and evaluating them on a
 * beam with known fields. The templates object is registered as the model's callback and supplies
 * a fixed weight, comment and clock, so results that depend on them can be worked out in advance.
 * The later steps change and finally delete the same filter, so their order matters.
 */
#include <gtest/gtest.h>

#include "corpa/model/callbacks.h"
#include "corpa/records/assembly.h"
#include "corpa/records/part.h"
#include "platform/corpa/open_model.h"

using namespace model;

namespace {

struct Templates : ModelCB_i {  // answers for the attributes of the report templates
    // Counts the lookups, which shows whether a property was asked for again.
    int asked = 0;
    // The type returned also tells which output was filled: 2 for the real number, 3 for the text,
    // 0 for an unknown name.
    int GetObjectAttribute(const std::string& name, int, std::string& text, int&, double& real, int& type) override {
        ++asked;
        if (name == "WEIGHT") {
            real = 42.5;
            return type = 2;
        }
        if (name == "comment") {
            text = "a \"good\" one";
            return type = 3;
        }
        return 0;
    }
    bool Get4DToolValue(int64_t& seconds) override {
        seconds = 1'000'000;
        return true;
    }
} templates;

}  // namespace

TEST(Filters, EvaluateWhatTheFilterDialogWrites) {
    const OpenModel m;
    ModelCB_i::RegisterModelCB(&templates);
    db_part_s record;
    record.name = "BEAM";
    record.profile = "HEA300";
    record.group = "3";
    const int beam = m->CreateBeam(record, {0, 0, 0}, {6000, 0, 0});
    ASSERT_GT(beam, 0);
    db_lot_c_tag lorry;
    lorry.number = 7;
    // The lot hangs on the beam's assembly, not on the beam itself, so proLOT has to be looked up
    // by way of the assembly.
    db_assembly_s assembly = *store::Db().Get<db_assembly_s>(store::Db().Get<db_part_s>(beam)->assembly);
    assembly.lot = store::Db().Insert(lorry);
    ASSERT_TRUE(store::Db().Update(assembly));

    const std::string isPart = R"((fContPro("co_part","proOBJECT_TYPE")==2||fContPro("co_part","proOBJECT_TYPE")==73))";
    const struct {
        std::string expression;
        Value_t value;
    } table[] = {
        {"1+2*3", 7},
        {"7/2", 3.5},
        {"\"a\"==\"A\"", 0},
        {R"(fContPro("co_part","proPROFILE"))", std::string("HEA300")},
        {R"(match(fContPro("co_part","proNAME"),"b?a*")==1)", 1},
        {R"(match(fContPro("co_part","proNAME"),"[CD]*")!=1)", 1},
        {R"(match(fContPro("co_part","proFinish"),"¶¶¶")==1)", 1},
        {R"(match(fTplContPro("comment"),"*\"good\"*")==1)", 1},
        {"( if (" + isPart +
             R"_() then ((match(fContPro("co_part","proNAME"),"BEAM")==1||match(fContPro("co_part","proNAME"),"COLUMN")==1)) else (1) endif ))_",
         1},
        {"( if (" + isPart + R"_() then (match(fContPro("co_part","proNAME"),"COLUMN")==1) else (1) endif ))_", 0},
        {R"(fabs(double(fContPro("co_part","proLENGTH"))-6000.2)<0.500)", 1},
        {R"(fabs(double(fTplContPro("WEIGHT"))-42)>0.500)", 0},
        {R"(fContPro("co_part","proCLASS")>=3&&fContPro("co_part","proCLASS")<4)", 1},
        {R"(fContPro("co_part","proLOT")==7)", 1},
        {R"(fPhaseBySecs("co_object","proPHASE","==",1))", 1},
        {R"(fPhaseBySecs("co_object","proPHASE","<",1))", 0},
        {"(fCurDate()-172800)", 827'200},
        {R"(fDatePro("proNothing","==","¶¶¶"))", 1},
        {R"(fDatePro("proCREATION",">",(fCurDate()+86400)))", 1},
        {R"(fGenericContPro("co_part","proNAME","!=","BE*"))", 0},
        {R"(fContPro("co_part","proUnknown")==0)", 1},
        {"unknown+1", 1},
    };
    const int filter = m->CreateFilter();
    for (const auto& row : table) {
        ASSERT_TRUE(m->SetFilterExpression(filter, row.expression)) << row.expression;
        Value_t value;
        EvaluatedObject_c object(beam);
        EXPECT_TRUE(m->EvaluateFilterOn(filter, object, value)) << row.expression;
        EXPECT_EQ(value, row.value) << row.expression;
    }
    const std::string last = m->GetFilterExpression(filter);
    for (const char* broken : {"1+", "(1", "if (1) then 2", "\"open", "1 2"})
        EXPECT_FALSE(m->SetFilterExpression(filter, broken)) << broken;
    EXPECT_EQ(m->GetFilterExpression(filter), last) << "the old one stays";

    // A new object starts with nothing looked up, so five requests must reach the callback once.
    EvaluatedObject_c object(beam);
    templates.asked = 0;
    for (int i = 0; i < 5; ++i) object.Property("", "WEIGHT");
    EXPECT_EQ(templates.asked, 1) << "each property is looked up once";

    ASSERT_TRUE(m->RegisterFilterFunction(filter, "twice", 1, [](Value_t& result, std::span<const Value_t> a, void* context) {
        // The context is the pointer handed to EvaluateFilter: 2 * 4 + 100 = 108.
        result = 2 * std::get<int32_t>(a[0]) + *static_cast<int*>(context);
    }));
    ASSERT_TRUE(m->SetFilterExpression(filter, "twice(4)"));
    Value_t value;
    int context = 100;
    EXPECT_TRUE(m->EvaluateFilter(filter, &context, value));
    EXPECT_EQ(value, Value_t(108));
    m->DeleteFilter(filter);
    EXPECT_FALSE(m->EvaluateFilter(filter, nullptr, value));
    // Replaces the test's callback so that later tests do not get its answers. It is static
    // because it stays registered after this function returns.
    static ModelCB_i none;
    ModelCB_i::RegisterModelCB(&none);
}
