#pragma once

void dia_warn_invalid_rebar_geometry();
bool diaAskRebarConversion();  // may the bars of an older model be converted?
