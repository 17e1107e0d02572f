#include "base/xml_nodes.h"
#include <cstring>

const char* LocalName(const char* name)
{
    const char* const colon = strchr(name, ':');
    return colon ? colon + 1 : name;
}

std::vector<pugi::xml_node> Children(const pugi::xml_node& parent, const char* name)
{
    std::vector<pugi::xml_node> found;
    for (const pugi::xml_node& child : parent)
        if (strcmp(LocalName(child.name()), name) == 0) found.push_back(child);
    return found;
}

pugi::xml_node Child(const pugi::xml_node& parent, const char* name)
{
    for (const pugi::xml_node& child : parent)
        if (strcmp(LocalName(child.name()), name) == 0) return child;
    return {};
}

const char* Attribute(const pugi::xml_node& node, const char* name)
{
    for (const pugi::xml_attribute& attribute : node.attributes())
        if (strcmp(LocalName(attribute.name()), name) == 0) return attribute.value();
    return "";
}
