#pragma once

void dia_warn_invalid_rebar_geometry();
