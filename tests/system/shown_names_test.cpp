#include "devhost/database/database.h"
#include "system/person_fixture.h"

namespace {

/// People see [Products]Price as [OurProducts]MyPrice, and the tables and fields counted from the last: the
/// photo is field 2 of table 2.
class ShownNames : public PersonTest {
protected:
    ShownNames() { host_.Get<devhost::Database>().shows_own_names = true; }
};

TEST_F(ShownNames, AreThoseOfFormulasAndLinks) {
    const std::string price = Run("print Evaluate \"[Products]Price\"");
    Run("SetCellFormula $area 1 1 \"=[OurProducts]MyPrice\"\nSetCellField $area 1 2 1 2");
    EXPECT_EQ(Run("print GetCellReal $area 1 1\nprint GetCellReal $area 1 2\nprint GetCellFormula $area 1 1"),
              price + "|" + price + "|=[OurProducts]MyPrice");
}

TEST_F(ShownNames, AreThoseOfPictures) {
    EXPECT_EQ(Run("print AddPicture $area $none \"\" 2 2"), "1");
    EXPECT_EQ(ErrorOf("x = AddPicture $area $none \"\" 1 2"), kErrorBadFieldType);
}

}  // namespace
