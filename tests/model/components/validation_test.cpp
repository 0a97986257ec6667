/*
 * Lines up answers to questions by part of their text and checks which validation codes pass,
 * which are refused outright and which depend on the answer.
 */
#include <gtest/gtest.h>

#include "model/components/validation_answers.h"
#include "support/system.h"

TEST(Validation, AsksTheUserWhereItDependsOnHim) {
    System system;
    system.Answer("grids", 2);
    EXPECT_FALSE(validatorAnswerSplitCodes({1, 4}));
    system.Answer("grids", 1);
    system.Answer("eference", 1);
    EXPECT_TRUE(validatorAnswerSplitCodes({4, 6}));
    EXPECT_FALSE(validatorAnswerSplitCodes({0, 4})) << "refused without a question";
    EXPECT_FALSE(validatorAnswerSplitCodes({7}));
    EXPECT_TRUE(validatorAnswerSplitCodes({}));
}
