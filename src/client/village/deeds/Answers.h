#pragma once

/// From then on the host's answers to the deeds of a subject are understood.
namespace Deeds::Answers {

void RegisterAccount();
void RegisterBuildings();
void RegisterCards();
void RegisterCrafts();
void RegisterFriends();
void RegisterHeroes();
void RegisterTasks();
void RegisterTrade();

}
