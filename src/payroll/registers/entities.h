// Numbers of the kinds of records that have an entity item, and of the relations between them.
#pragma once
#include <QDate>

namespace entity { // EntityItem.eit_entID
inline constexpr int kCompetenceGroup = 3301;
inline constexpr int kCompetenceCategory = 3302;
inline constexpr int kCompetenceType = 3303;
inline constexpr int kCompetence = 3304;
inline constexpr int kSpecification = 3305; // of a competence
inline constexpr int kLevel = 3306; // of a specification
inline constexpr int kPeriod = 3307; // how long a competence is valid
inline constexpr int kActivity = 3309;
inline constexpr int kActivityGroup = 3310;
inline constexpr int kWorkPosition = 3311;
inline constexpr int kPerson = 3312;
inline constexpr int kEmployment = 3313;
inline constexpr int kActivityType = 3328;
inline constexpr int kCostCentre = 3352;
inline constexpr int kPlaceholder = 9002; // in the tree, for a competence without specifications or levels
}

namespace relation { // EI2EI.e2e_esuID, named child of parent
inline constexpr int kTopGroup = 5300; // its parent is the tree itself
inline constexpr int kCategoryOfGroup = 5301;
inline constexpr int kTypeOfCategory = 5302;
inline constexpr int kCompetenceOfType = 5303;
inline constexpr int kCompetenceOfPeriod = 5304;
inline constexpr int kSpecificationOfCompetence = 5305;
inline constexpr int kLevelOfSpecification = 5306;
inline constexpr int kCompetenceOfActivity = 5307;
inline constexpr int kActivityOfGroup = 5308;
inline constexpr int kActivityOfPosition = 5310;
inline constexpr int kActivityOfType = 5311;
inline constexpr int kCentreOfPosition = 5312; // such a pair can be a node of the organisation chart
inline constexpr int kActivityOfPerson = 5327;
}

// Items, relations and positions hold from and till then, unless the user says otherwise.
inline const QDate kAlwaysFrom(2000, 1, 1), kAlwaysTill(2100, 1, 1);
