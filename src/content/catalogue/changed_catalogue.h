#pragma once

#include <string>
#include <vector>

namespace content {

class ILevelConfigsContainer;

// What a new catalogue means for those who know an older one.

/// Whether the player hasn't finished any main book yet. Another first book makes nobody a newcomer.
bool IsNewcomer(const ILevelConfigsContainer& books);
/// The main books that aren't finished, in the order in which the board opens them: new books wait until
/// those that were begun are finished.
std::vector<std::string> UnfinishedBooks(const ILevelConfigsContainer& books);
/// Whether the book is gone, so that nobody can finish it any more.
bool IsWithdrawn(const ILevelConfigsContainer& books, const std::string& id);

}  // namespace content
