#pragma once

// Commands that make components: a connection or a detail from its attribute block; a macro from input and named values that are collected
// call by call. Creating answers the new component and uses up what was collected. And what else an application asks while it runs.

#include <memory>
#include <span>
#include <string>

#include "component_client/command_records.h"

struct macroParamList_t;

// Connections and details. It gets the phase of its first secondary part, or of its point.
int ucmd_create_joint(const component::qz_joint_t& from, const component::qz_joint_attr_t& block);
int ucmdLastJointInputValue();  // the origin type of the last one
int ucmd_initialize_joint_attributes(component::qz_joint_attr_t& block);

// The values that were saved under a name for the connection of that number.
int ucmd_get_joint_dial_attr_by_attr_name(int number, const char* file, component::qz_joint_attr_t& block);
int ucmd_get_joint_attr_by_attr_name_n_bolts(int number, const char* file, component::qz_joint_parameters_t& values,
                                             component::qz_screw_groups_t& bolts, component::qz_weld_parameters_t& welds);
int ucmd_get_joint_attr_by_attr_name(int number, const char* file, component::qz_joint_parameters_t& values,
                                     component::qz_screw_parameters_t& first, component::qz_screw_parameters_t& second,
                                     component::qz_weld_parameters_t& welds);

// Collecting. An input takes up to 100 objects or points, a component ten inputs.
std::shared_ptr<void> ucmdStartCollecting();  // for a run; with the answer ends what it has not used up, and the collection before is back
int ucmdAddMacroAttributeInt(const char* name, int value);
int ucmdAddMacroAttributeDouble(const char* name, double value);
int ucmdAddMacroAttributeFloat(const char* name, float value);
int ucmdAddMacroAttributeString(const char* name, const char* value);
int ucmdAddObjectToMacroInput(int id, int second);
int ucmdAddObjectsToMacroInput(int count, std::span<const int> ids, std::span<const int> seconds);
int ucmdAddPositionToMacroInput(const Vector_c& at);
int ucmdAddTwoPositionsToMacroInput(const Vector_c& a, const Vector_c& b);
int ucmdAddPolygonToMacroInput(int count, std::span<const Vector_c> points);
int ucmdLoadComponentAttributes(const std::string& file, macroParamList_t* list);  // null: into what is being collected
int ucmdLoadMacroAttributes(int number, const char* file);
int ucmdLoadUserMacroAttributes(const char* name, const char* file);

int ucmdCreateMacro(int number);
int ucmdCreateUserMacro(const char* name, int count, std::span<const Vector_c> points);  // at 1 to 3 points; the collected input stays
int ucmdReExecuteMacro(int id);  // 1 when there is such a component, and it is not the one that runs

// Input `number`, from 1, of a component; its command is the kind of db_input_s. Without an array for second words, an object that has one
// is told as -(100 * object + second word).
int ucmd_get_macro_input(int id, int number, component::qz_macro_input_t& out);
int ucmd_get_macro_input_ex(int id, int number, component::qz_macro_input_t& out);

int ucmd_set_joint_status(int bits);   // of the running one: 1 warning, 2 error
int ucmd_set_application(int number);  // that of this component takes the next calls
// The result of the application that owns the component.
int ucmd_joint_in_other_application(Vector_c a, Vector_c b, Vector_c c, component::qz_joint_t& joint, component::qz_number_pair_t number,
                                    const component::qz_joint_parameters_t& values, component::qz_screw_groups_t& bolts,
                                    const component::qz_weld_parameters_t& welds, int mode);
int ucmd_detail_in_other_application(Vector_c a, Vector_c b, Vector_c c, component::qz_joint_t& joint, component::qz_number_pair_t number,
                                     const component::qz_joint_parameters_t& values, const component::qz_screw_parameters_t& bolts,
                                     const component::qz_weld_parameters_t& welds);
