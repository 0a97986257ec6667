/*
 * Turns the events of a subdivision into a percentage and shows it in the cancel dialog. Start
 * opens the dialog, SetCount gives the divisors and Step moves the position, so counts belong
 * before the events they measure. All movement ends in MoveTo, which drops anything that would not
 * raise the position.
 */
#include "dialogs/referencemodels/subdivide_progress.h"

#include <algorithm>
#include <utility>

#include "fundora/cancel.h"

namespace {
constexpr int percentOfPass = 40, subdivided = 80, committed = 95, finished = 100;
}

diaReferenceModelSubdivideProgressDialog_ci::~diaReferenceModelSubdivideProgressDialog_ci() {
    if (isShown) cncl_delete_cancel_dialog();  // else it would be somebody else's
}

void diaReferenceModelSubdivideProgressDialog_ci::Start() {
    if (!std::exchange(isShown, true)) cncl_display_cancel_dialog(0, "albl_Processing_data___", "", "cancel_button_hidden");
}

void diaReferenceModelSubdivideProgressDialog_ci::SetCount(const int& kind, int count) {
    // Counts below 1 are dropped, which keeps models fit to divide by.
    if (count < 1) return;
    if (kind == Models) models = count;
    if (kind == ObjectsOfFirstPass) first.objects = count;
    if (kind == ObjectsOfSecondPass) second.objects = count;
}

void diaReferenceModelSubdivideProgressDialog_ci::Step(const int& event) {
    switch (event) {
        case FirstPassObject: return CountObject(first);
        case SecondPassObject: return CountObject(second);
        // The object count falls to 0 as well, so without a new SetCount each object of the next
        // model would move the bar by one percent.
        case FirstPassDone: first = {0, 0}; return Advance();
        case SecondPassDone: second = {0, 0}; return Advance();
        case AllSubdivided: return MoveTo(subdivided);
        case ModelCommitted:
            // With 4 models each commit adds 15 / 4 = 3, from 80 up to 92; with more than 15 it
            // adds nothing.
            if (const int next = position + (committed - subdivided) / models; next <= committed) MoveTo(next);
            return;
        case Finished: return MoveTo(finished);
    }
}

void diaReferenceModelSubdivideProgressDialog_ci::CountObject(Pass_s& pass) {
    // With 2 models a pass has 40 / 2 = 20 steps. Of 100 objects, 100 / 20 = 5 pass silently and
    // the sixth moves the bar, which gives 16 steps, and the end of the pass adds one.
    const int steps = std::max(percentOfPass / models, 1);
    if (++pass.sinceLastStep <= pass.objects / steps) return;
    pass.sinceLastStep = 0;
    Advance();
}

// Many models have more steps than there are percents.
void diaReferenceModelSubdivideProgressDialog_ci::Advance() {
    MoveTo(std::min(position + 1, models > percentOfPass ? subdivided : finished));
}

void diaReferenceModelSubdivideProgressDialog_ci::MoveTo(int percent) {
    if (percent > position) cncl_set_progress_pos(1, position = percent);
}
