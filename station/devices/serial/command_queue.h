#pragma once

#include <algorithm>
#include <deque>
#include <mutex>
#include <optional>
#include <vector>

// Work that a module hands to its driver's thread, first in, first out.
template <class Command>
class TCommandQueue {
public:
    void Push(Command command) {
        std::lock_guard lock(mutex);
        commands.push_back(std::move(command));
    }

    std::optional<Command> Pop() {
        std::lock_guard lock(mutex);
        if (commands.empty()) return std::nullopt;
        Command first = std::move(commands.front());
        commands.pop_front();
        return first;
    }

    size_t Size() const {
        std::lock_guard lock(mutex);
        return commands.size();
    }

    template <class Test>
    bool Contains(Test test) const {
        std::lock_guard lock(mutex);
        return std::any_of(commands.begin(), commands.end(), test);
    }

    // Gives what it took out.
    template <class Test>
    std::vector<Command> RemoveIf(Test test) {
        std::lock_guard lock(mutex);
        const auto kept = std::stable_partition(commands.begin(), commands.end(),
                                                [&](const Command& command) { return !test(command); });
        std::vector<Command> removed(kept, commands.end());
        commands.erase(kept, commands.end());
        return removed;
    }

private:
    mutable std::mutex mutex;
    std::deque<Command> commands;
};
