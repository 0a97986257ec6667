#pragma once

class coRebar_c;
class coRebarSplice_c;

void dia_warn_invalid_rebar_geometry();
void diaTellWideBends(const coRebar_c&);         // in the status line: a leg is shorter than its bends
void diaTellTightBends(const coRebar_c&);        // the same: tighter than the catalog has them for bars of this size
void diaTellWideBendsOfLinks(const coRebar_c&);  // the same: bars in their corners don't lie against both legs
void diaTellLostBars(const coRebar_c&);          // the same: for which there is no room between the covers, or for a list of spacings
void diaTellLongBars(const coRebar_c&);          // the same: longer than steel comes; they need splices
void diaTellRingsWithoutLap(const coRebar_c&);
void diaTellShortLap(const coRebarSplice_c&);  // for bars of this size
bool diaAskRebarConversion();                  // may the bars of an older model be converted?
