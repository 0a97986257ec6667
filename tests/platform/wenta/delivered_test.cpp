#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <functional>

#include "ruvo/definitions.h"
#include "support/folders.h"
#include "wenta/factory.h"
#include "wenta/formula.h"

using namespace Wenta;

namespace {

std::string faults;
int keepFaults(const char* text) {
    faults += std::string(text) + '\n';
    return 0;
}

}  // namespace

// Every template that ships can be read, and asks only for what the list of attributes knows.
TEST(DeliveredTemplates, SpeakOfKnownAttributes) {
    const std::string folder = runFolder() + "/templates";
    CtDefinitions attributes;
    ASSERT_TRUE(attributes.Load((folder + "/settings/contentattributes.lst").c_str()));
    const auto manager = TplMake<DtManager>();
    manager->SetLogCallback(keepFaults);
    struct Names_c : Names_i {
        CtDefinitions* attributes = nullptr;
        std::string unknown;
        // Names in `own` are accepted without a look at the attribute list. An unknown name still
        // gets a value, so evaluation goes on and further unknown names of the same template are
        // gathered too.
        Held_t Get(const std::string& name) override {
            for (const char* own : {"NUMBER", "DATE", "PAGE", "PAGE_COUNT", "COPIES"})
                if (name == own) return 1;
            if (!attributes->GetType(name.c_str(), nullptr, nullptr, nullptr, nullptr, nullptr)) unknown += name + ' ';
            return 1;
        }
        // One pass with the same object is enough for names used inside sums and counts to reach
        // Get.
        void ForEachRow(const std::string&, const std::function<void(Names_i&)>& each) override { each(*this); }
        bool AreRows(const std::string&) override { return true; }
        Held_t Copy(const std::string&) override { return {}; }
    } names;
    names.attributes = &attributes;
    int templates = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
        const std::string kind = file.path().extension();
        if (kind != ".rpt" && kind != ".tpl") continue;
        DtTemplate* t = manager->Load(file.path().c_str());
        ASSERT_TRUE(t) << faults;
        // Cleared for each template, so that a failure names only the file it belongs to.
        names.unknown.clear();
        const auto value = TplMake<DtValue>();
        // Ids are tried from 1 upwards until one gives no element. Elements without a formula are
        // skipped but do not end the loop.
        for (int id = 1; DtElement* element = t->GetElement(id); ++id) {
            const char* text = nullptr;
            if (element->GetValue(DT_FORMULA, value.get()) != 0) continue;
            value->GetText(&text);
            std::string error;
            Formula_c::Parse(text, error)->Evaluate(names);
        }
        EXPECT_EQ(names.unknown, "") << file.path();
        ++templates;
    }
    // Without this, an empty or misplaced folder would pass, as the loop would check nothing.
    EXPECT_GT(templates, 15);
}
