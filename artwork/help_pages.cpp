#include "artwork/picture.h"
Pictures HelpPages() {
    return {};
}
