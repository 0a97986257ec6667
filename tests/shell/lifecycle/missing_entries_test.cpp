// A model from an office with profiles and grades of its own, opened where the catalogs don't have them.

#include <gtest/gtest.h>

#include "corpa/inquire/content_value.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fenestra/drive.h"
#include "support/model_support.h"
#include "support/system.h"

TEST(MissingEntries, AreToldOnceWhenTheModelIsOpened) {
    System system;
    system.NewModel();
    const auto change = [](int id, const char* profile, const char* material, int kind) {
        db_part_s part = *model::store::Db().Get<db_part_s>(id);
        part.profile = profile;
        part.material = material;
        part.kind = kind;
        ASSERT_TRUE(model::store::Db().Update(part));
        models().CommitChanges();
    };
    constexpr int concreteBeam = 60;
    const int concrete = addBeam(0), steel = addBeam(1000);
    addBeam(2000);
    change(concrete, "600*300", "OFFC60", concreteBeam);
    const auto reopen = [&] {
        EXPECT_TRUE(system.SaveModel() && system.OpenModel());
        const std::string told = fenestra::drive::Text("Missing entries dialog", "message_text");
        fenestra::drive::CloseFrame("Missing entries dialog");
        return told.substr(std::min(told.find('\n'), told.size()));
    };
    EXPECT_EQ(reopen(), "\nMaterial OFFC60 (1)");
    EXPECT_EQ(reopen(), "") << "the user knows";
    change(steel, "OFI350", "S235JR", 0);
    EXPECT_EQ(reopen(), "\nMaterial OFFC60 (1)\nProfile OFI350 (1)");
    change(addBeam(3000), "OFI350", "S235JR", 0);
    EXPECT_EQ(reopen(), "") << "one more part of it is no news";

    const auto weight = model::GetContentValue("PART", concrete, "WEIGHT");
    ASSERT_TRUE(weight);
    EXPECT_NEAR(std::get<double>(*weight), 6 * 0.6 * 0.3 * 2500, 1) << "not that of steel";
}
