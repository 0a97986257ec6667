/*
 * Sorts component numbers into kinds by their range, and from 10,000,000 on by whether the library
 * has a detail base number for them; within its kind, 1005 is detail 5.
 */
#include "components/master/component_numbers.h"

#include "base/model_library.h"

int jntmGetComponentKind(int number) {
    if (number < 0) return 5;
    if (number < FirstDetail) return 1;
    if (number < NumbersOfDeveloper) return 2;
    return models().GetDetailBaseNumber(number) ? 4 : 3;
}

int jntmGetComponentNumberInKind(int number) {
    switch (jntmGetComponentKind(number)) {
        case 2: return number - FirstDetail;
        case 3: return models().GetBaseNumber(number);
        case 4: return models().GetDetailBaseNumber(number);
        default: return number;
    }
}
