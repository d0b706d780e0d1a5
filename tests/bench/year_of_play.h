#pragma once

#include "database/wheel_database.h"
#include "platform/database_statement.h"
#include "tests/platform/trial_server.h"

// A wheel of eight stations after 500,000 games, with 5 million entries in its log, on a server of our own.
// Filling it takes minutes, so the file stays beside the programs until the schema changes.
inline platform::DatabaseAddress YearOfPlay() {
    static const TrialServer server;
    auto address = server.Address();
    const std::filesystem::path folder = BUILD_DIR "/year-of-play";
    const std::string file = (folder / (database::BuiltInSchema().Digest() + ".fdb")).string();
    if (!std::filesystem::exists(file)) {
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder);
        address.Path = (folder / "unfinished.fdb").string();
        database::CreateOrUpdate(address);
        platform::DatabaseConnection connection(address);
        connection.Connect();
        platform::DatabaseTransaction transaction(connection);
        platform::DatabaseStatement(transaction, R"(
            execute block as
            declare game integer = 0;
            declare line integer;
            declare station varchar(24);
            declare moment timestamp;
            begin
              while (game < 500000) do
              begin
                game = next value for GAME_ID;
                moment = dateadd((game - 500000) * 63 second to current_timestamp);
                station = '192.168.0.' || (1 + mod(game, 8));
                insert into GAME_PHASE_DATA(GAME_ID, GAME_P20_START, GAME_P30_START, GAME_P41_START, WIN_NUMBER)
                values (:game, :moment, dateadd(40 second to :moment), dateadd(60 second to :moment), mod(:game, 37));
                line = 0;
                while (line < 10) do
                begin
                  insert into LOG values (next value for LOG_ID, dateadd(:line * 6 second to :moment),
                    iif(:line < 4, '192.168.0.254', :station), :game,
                    case when :line = 9 then 1025 when :line = 8 and mod(:game, 7) = 0 then 1281
                         when :line = 7 and mod(:game, 101) = 0 then 2561 else 2051 end,
                    'Something that happened in game ' || :game || ', step ' || :line);
                  if (line < 4) then
                    insert into CREDIT_TRANSFERS values (next value for CREDIT_TRANSFERS_ID, :moment, :game,
                      'Roulette', iif(:line < 3, :station, '192.168.0.0'), iif(:line < 3, '192.168.0.0', :station),
                      100, 11);
                  line = line + 1;
                end
                if (mod(game, 3) = 0) then
                  insert into MONETARY values (next value for MONETARY_ID, :moment, 'IN', 1002, 10, 1000, 1,
                                               :station, 11, :game);
              end
            end)")
            .Execute();
        transaction.Commit();
        connection.Disconnect();
        std::filesystem::rename(address.Path, file);
    }
    address.Path = file;
    return address;
}
