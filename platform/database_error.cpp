#include "platform/database_error.h"

#include <ibase.h>

namespace platform {

// -901 stands for much else, which no repetition would mend.
bool DatabaseError::IsLockConflict() const {
    return SqlCode == -913 ||
           (SqlCode == -901 && (EngineCode == isc_lock_conflict || EngineCode == isc_lock_timeout));
}

bool DatabaseError::IsSchemaFault() const {
    return SqlCode == -204 || SqlCode == -206 || SqlCode == -170 || SqlCode == -84;
}

bool DatabaseError::IsConnectionLost() const {
    switch (EngineCode) {
        case isc_network_error:
        case isc_net_connect_err:
        case isc_net_read_err:
        case isc_net_write_err:
        case isc_net_server_shutdown:
        case isc_conn_lost:
        case isc_lost_db_connection:
        case isc_att_shutdown:
        case isc_shutdown:
        case isc_bad_db_handle:
            return true;
        default:
            return false;
    }
}

}  // namespace platform
