#include "dialogs/parts/product_finishes.h"

#include <gtest/gtest.h>

#include <fstream>

#include "fundora/directory.h"
#include "support/system.h"

TEST(ProductFinishes, ComeFromTheFileOrAreBuiltIn) {
    using Texts_t = std::vector<std::string>;
    System system;
    system.NewModel();
    int type = 0;
    EXPECT_EQ(diaGetProductFinishes(type), Texts_t{"CF - Concrete finish"});
    EXPECT_EQ(type, 1);
    std::ofstream(sysSystemDirectories_c::GetModelDirectory() + "/product_finishes.dat")
        << "1 CF 01 \"Broom finish\"\n2SP \"5\" mix\"\n1\"No code\"\n1CF02\nxCF03 \"No type\"\n1CF04 \"Open end\n";
    EXPECT_EQ(diaGetProductFinishes(type), (Texts_t{"CF01 - Broom finish", "CF04 - Open end"}));
    EXPECT_EQ(diaGetProductFinishes(type = 2), Texts_t{"SP - 5\" mix"});
    EXPECT_EQ(diaGetProductFinishes(type = 3), Texts_t{});
}
