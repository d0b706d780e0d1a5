#include "link/wake_source.h"

#include <unistd.h>

#include <cerrno>
#include <cstdint>
#include <system_error>

using XmlRpc::XmlRpcDispatch;

TWakeSource::TWakeSource(int descriptor, XmlRpcDispatch& dispatcher)
    : XmlRpcSource(descriptor), dispatcher(dispatcher) {
    if (descriptor < 0) throw std::system_error(errno, std::generic_category(), "no descriptor left");
}

TWakeSource::~TWakeSource() {
    close();
}

unsigned TWakeSource::handleEvent(unsigned) {
    uint64_t count;
    if (read(getfd(), &count, sizeof count) > 0) dispatcher.exit();
    return XmlRpcDispatch::ReadableEvent;
}
