#pragma once

/// Register the handlers for the host's answers, one function for each subject.
namespace PlayerActions::Answers {

void RegisterAccount();
void RegisterBuildings();
void RegisterCards();
void RegisterCrafts();
void RegisterFriends();
void RegisterHeroes();
void RegisterTasks();
void RegisterTrade();

}
