#pragma once

struct db_joint_c_tag;

int jts_execute_joint(db_joint_c_tag& connection);  // makes the objects of a connection or detail; 0 or less: it could not
