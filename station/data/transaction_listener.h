#pragma once

// Whoever keeps in memory what the database has. "GameDBSrv1" tells it how each outermost transaction ended,
// at once and before anybody else can act on it. No transaction is open then, so it may start one.
class TTransactionListener {
public:
    virtual void OnDbTransactionCommit() = 0;
    virtual void OnDbTransactionRollback() = 0;

protected:
    ~TTransactionListener() = default;
};
