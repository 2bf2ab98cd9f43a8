// Cell controls and floating pictures.

#include "system/command_fixture.h"

namespace {

using ControlCommands = CommandTest;
using PictureCommands = CommandTest;

TEST_F(ControlCommands, AControlReplacesTheContentAndIsSavedWithTheStyle) {
    const std::string look =
        "\nGetCellControl $s 1 1 $kind $v $m $t\nprint $kind\nprint $v\nprint $m\nprint $t\n"
        "print GetCellReal $s 2 1\nprint GetCellAttribute $s 1 1 2";
    Run("SetCellReal $s 1 1 5\nSetCellFormula $s 2 1 \"=A1+1\"\nSetCellAttribute $s 1 1 2 1");
    EXPECT_EQ(Run("SetCellControl $s 1 1 3 \"<>flags{2}\" \"OnUse\" \"Paid\"" + look),
              "3|flags|OnUse|Paid|1|1");
    EXPECT_EQ(Run("saved = DocumentToBlob $s\nSetCellControl $s 1 1 0 \"\" \"\" \"\"" + look),
              "0|flags|OnUse|Paid|1|1");
    EXPECT_EQ(Run("v = \"\"\nm = \"\"\nt = \"\"\nBlobToDocument $s $saved" + look), "3|flags|OnUse|Paid|1|1");
    Run("list = [1 2]\nLinkArrays $s [\"list\"]");
    ExpectErrors({{"SetCellControl $s 1 2 1 \"\" \"\" \"\"", kErrorCellIsLinked},
                  {"SetCellControl $s 2 1 6 \"\" \"\" \"\"", kErrorBadChoice},
                  {"SetCellControl $s 0 1 1 \"\" \"\" \"\"", kErrorColumnOutside},
                  {"GetCellControl $s 1 0 $kind $v $m $t", kErrorRowOutside},
                  {"GetCellControl $s 2147483647 1 $kind $v $m $t", kErrorColumnOutside}});
}

// The last thing on a form is often a button or a box to tick, with nothing typed below or beside it.
TEST_F(ControlCommands, WhatASheetShowsReachesAsFarAsItsControls) {
    Run("SetCellText $s 1 1 \"Order\"\nSetCellControl $s 2 20 3 \"\" \"\" \"Agreed\"");
    EXPECT_EQ(Run("p = RangeToPicture $s 1 1 9 99 1\nAddPicture $s $p \"\" 0 0\n"
                  "print GetPictureProperty $s 1 4\nprint GetPictureProperty $s 1 5"),
              "222|366");
}

// Pasting does not bring it back.
TEST_F(ControlCommands, CutLeavesAControlWhereItIs) {
    EXPECT_EQ(
        Run("SetCellText $s 1 1 \"Paid\"\nSetCellControl $s 2 1 3 \"\" \"\" \"\"\nSelectRange $s 1 1 2 1 0\n"
            "CutSelection $s 1 1 1 1\nSelectCell $s 1 5 0\nPasteIntoSelection $s 1 1 1 1\n"
            "GetCellControl $s 2 1 $kind $v $m $t\nprint $kind\nprint GetCellText $s 1 1\n"
            "print GetCellText $s 1 5"),
        "3||Paid");
}

TEST_F(PictureCommands, PicturesAreAddedChangedAndRemoved) {
    Run("SetCellText $s 1 1 \"x\"\np = RangeToPicture $s 1 1 2 2 0\nSelectCell $s 3 4 0");
    ExpectOutputs({
        {"print AddPicture $s $p \"\" 0 0\nprint AddPicture $s $none \"1+1\" 0 0", "1|2"},
        {"print GetPictureProperty $s 1 0\nprint GetPictureProperty $s 1 1\nprint GetPictureProperty $s 1 9",
         "3|4|5"},
        {"SetPictureProperty $s 1 3 70000\nprint GetPictureProperty $s 1 3\nprint GetPictureProperty $s 1 2",
         "4464|0"},
        {"SetPictureProperty $s 1 11 7\nprint GetPictureProperty $s 1 11\np = GetPicture $s 1", "1"},
    });
    ExpectErrors({{"AddPicture $s $none \"\" 0 0", kErrorNoPictureData},
                  {"AddPicture $s $p \"\" 99 1", kErrorNoSuchField},
                  {"GetPicture $s 2", kErrorNoPictureData},
                  {"GetPicture $s 3", kErrorNoSuchPicture},
                  {"RemovePicture $s 3", kErrorBadChoice},
                  {"SetPictureProperty $s 3 4 1", kErrorBadSelector},
                  {"SetPictureProperty $s 1 9 9", kErrorBadPictureFormat},
                  {"SetPictureProperty $s 1 0 0", kErrorColumnOutside},
                  {"GetPictureProperty $s 1 12", kErrorBadSelector},
                  {"RangeToPicture $s 2 1 1 1 0", kErrorColumnOutside},
                  {"RangeToPicture $s 1 1 1 65536 0", kErrorRowOutside}});
    EXPECT_EQ(Run("p = RangeToPicture $s 50 50 60 60 1\nRemovePicture $s 1\nprint GetPictureProperty $s 1 4"),
              "0");
}

// A catalogue shows the photo of each record in turn.
TEST_F(PictureCommands, APictureOfAVariableFollowsItWhenTheAreaIsRefreshed) {
    Run("SetCellText $s 1 1 \"x\"\nphoto = RangeToPicture $s 1 1 1 1 0\nAddPicture $s $none \"photo\" 0 0");
    EXPECT_EQ(Run("print GetPictureProperty $s 1 4\nphoto = RangeToPicture $s 1 1 2 1 0\nRefreshArea $s\n"
                  "print GetPictureProperty $s 1 4"),
              "114|222");
}

TEST_F(PictureCommands, TheUsedPartOfARangeReachesAsFarAsItsTexts) {
    const std::string width =
        "RemovePicture $s 1\np = RangeToPicture $s 1 1 9 9 1\nAddPicture $s $p \"\" 0 0\n"
        "print GetPictureProperty $s 1 4\n";
    Run("SetCellText $s 1 1 \"x\"\nAddPicture $s $none \"1+1\" 0 0");
    ExpectOutputs({{width, "114"},
                   {"SetCellText $s 1 1 \"A heading over two columns\"\n" + width, "222"},
                   {"SetCellText $s 2 1 \"stop\"\n" + width, "222"},
                   {"SetCellText $s 2 1 \"\"\nSetCellAttribute $s 1 1 29 3\n" + width, "114"}});
}

}  // namespace
