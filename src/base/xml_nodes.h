// Finds elements and attributes by their names without a prefix: some programs write their own before every element.
#pragma once
#include <pugixml.hpp>
#include <vector>

const char* LocalName(const char* name);
std::vector<pugi::xml_node> Children(const pugi::xml_node& parent, const char* name);
pugi::xml_node Child(const pugi::xml_node& parent, const char* name); // the first one; an empty node when there is none
const char* Attribute(const pugi::xml_node& node, const char* name); // an empty text when there is none
