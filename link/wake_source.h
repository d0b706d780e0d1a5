#pragma once

#include <flxmlrpc/XmlRpcDispatch.h>
#include <flxmlrpc/XmlRpcSource.h>

// A file descriptor that ends the waiting of an XML-RPC client or server when it becomes readable.
class TWakeSource : public XmlRpc::XmlRpcSource {
public:
    TWakeSource(int descriptor, XmlRpc::XmlRpcDispatch& dispatcher);  // owns the descriptor
    ~TWakeSource() override;
    unsigned handleEvent(unsigned eventType) override;

private:
    XmlRpc::XmlRpcDispatch& dispatcher;
};
