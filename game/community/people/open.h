/*
 * Declares the function that provides the MatchPeople and WaitingFriendRequests services.
 */
#pragma once
class Tree;

void open_people(Tree& tree);
