#pragma once

// Each opens the property dialog of one kind of object, filled from the object. 0: it did not.

int dia_set_dialog_from_joint(int id, int layer);
int dia_set_dialog_from_macro(int id, int layer);
int dia_set_dialog_from_bolt(int id);
int dia_set_dialog_from_welding(int id);
int dia_set_dialog_from_assembly(int id);
int dia_set_dialog_from_construction_object(int id);  // line, plane or circle
int dia_set_dialog_from_rebar(int id, const char* mode);
int dia_set_rebar_splice_dialog_from_object(int id);
int dia_set_dialog_from_reference_object(int id, int sub);
int dia_set_dialog_from_load(int id);
int dia_set_dialog_from_distance(int id);  // of a component or of a sketch
int dia_set_dialog_from_analysis_object(int id, int sub);
int dia_set_dialog_from_chamfer(int id);
int dia_set_pour_dialog_from_object(int id);  // only fills it
int dia_display_pour_object_dialog(int id);
