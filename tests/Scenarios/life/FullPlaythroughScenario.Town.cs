using static Orvane.Game.KQ_ItemGradeType;
using static Orvane.Game.KQ_TutorialTYPE;

namespace Orvane.Scenarios;

// The first hour of the game, and everything that players do in town.
public sealed partial class FullPlaythroughScenario
{
    private void IntroAndTutorials()
    {
        // A new hero begins in the intro.
        ada = scenario.StartWithoutContent().SignIn("Ada").SelectHero("saber");
        EnterStage(() => ada.Tap("start"));
        ada.FightByHand();
        ada.Press(Key.Enter);

        // The first tutorial leads from the town into the next stage.
        ada.WaitForScene(Town);
        EnterStage(() => TutorialScenarios.Follow(ada, Adventure));
        ada.FightByHand();
        Tap("lobby");

        // In the bag, a tutorial explains how items become stronger.
        ada.ArriveInTown().Press(Key.I);
        TutorialScenarios.Follow(ada, Reinforce);
        EscapeToTown();
        ada.ArriveInTown().AssertSameDataAsService();

        OpenStage(3);
        EnterStage(() => Tap("start"));
        ada.FightByHand();
        Tap("lobby");

        // The skills have a tutorial, too.
        ada.ArriveInTown().Press(Key.K);
        TutorialScenarios.Follow(ada, Skill);
        EscapeToTown();
    }

    private void FirstRewards()
    {
        // The reward for the first day is paid without a click.
        Assert.True(ada.Missions.GetMission(KQ_MissionMGR.m_iNEWBIE_ATTEND_START_ID)!.a_bRewarded);

        Tap("challenge", "claim");
        ada.WaitForText("Chapter 1 challenges (1/8)");
    }

    private void Bag()
    {
        var weapon = Hero.GetGearItem(KQ_EquipPart.weapon)!;
        ada.Press(Key.I);

        // Take the weapon off.
        ada.WaitForInventory().Tap("gear/weapon");
        Tap("worn/equip");
        Assert.Null(Hero.GetGearItem(KQ_EquipPart.weapon));

        // Equip it again.
        ada.WaitForInventory().TapItem(weapon);
        Tap("chosenItem/equip");
        Assert.Equal(weapon, Hero.GetGearItem(KQ_EquipPart.weapon));
        EscapeToTown();
    }

    private void Skills()
    {
        long goldBefore = ada.Account.a_lGold;
        ada.Press(Key.K);
        Tap("takedown/first", "raiseGold/button");
        ada.WaitFor(() => ada.Account.a_lGold < goldBefore);
        EscapeToTown();
    }

    private void Shop()
    {
        const int FreeDraw = 1001;
        DrawItem(FreeDraw);
    }

    private void Draws()
    {
        const int PaidDraw = 1005;
        DrawItem(PaidDraw);
    }

    /// <summary>Buys a random item in the shop.</summary>
    private void DrawItem(int product)
    {
        int itemsBefore = Hero.a_vITEMs.Count;
        ada.Press(Key.P);
        ada.WaitForShop().TapShopTab("gear");
        ada.Tap(ada.ShopCard(product));
        Tap("confirm", "open");
        EscapeToTown();
        Assert.True(Hero.a_vITEMs.Count > itemsBefore);
    }

    private void Mail()
    {
        long goldBefore = ada.Account.a_lGold;
        Tap("mail", "collectAll");
        ada.WaitFor(() => ada.Account.a_lGold > goldBefore);
    }

    private void Friend()
    {
        // Somebody has already asked to be a friend.
        TapSideButton("friends");
        Tap("findTab", "accept", "friendsTab");
        ada.WaitForText("1 / 30");
    }

    private void Gift()
    {
        TapSideButton("friends");
        Tap("giftAll");
    }

    private void Guild()
    {
        TapSideButton("guild");
        ada.WaitForScene(KQ_Constant.m_strSceneGuild).CloseHelp("guild.html").TapInRow("Old Oak Inn", "join");
        ada.WaitFor(() => ada.IsConnectedTo(GROUP_TYPE.CHAT_GUILD));
        EscapeToTown();
    }

    private void Smithy()
    {
        ada.Press(Key.I);
        ImproveItem("grow", (advanced, 1), material: (normal, 1), "startGrowth", result: "Levelled up");
        ImproveItem("mix", (rare, 20), material: (rare, 20), "startMix", result: "Combined");
        ImproveItem("advance", (rare, 20), material: null, "startAdvance", result: "Upgraded");
        ImproveItem(
            "transcend",
            (imperishability, 20),
            material: (imperishability, 1),
            "startTranscend",
            result: "Transcended"
        );
        EscapeToTown();
    }

    /// <summary>Improves an item, and uses another one up if the smithy needs a material.</summary>
    /// <param name="mode">The button that opens this work of the smithy.</param>
    private void ImproveItem(
        string mode,
        (KQ_ItemGradeType Grade, int Level) item,
        (KQ_ItemGradeType Grade, int Level)? material,
        string startButton,
        string result
    )
    {
        TapItem(item);
        Tap($"chosenItem/{mode}");
        if (material != null)
            TapItem(material.Value);
        Tap(startButton);
        if (mode == "grow")
            ada.ConfirmMessageBox("Level up this item?");
        ada.WaitForText(result);
        Tap("done");
        EscapeUntil(() => ada.Inventory.IsEquipMode);
    }

    /// <summary>Taps the last item in the list that has this grade and level.</summary>
    private void TapItem((KQ_ItemGradeType Grade, int Level) kind)
    {
        ada.WaitForInventory();
        var items = ada.Inventory.a_vTabItemList.Select(slot => slot.a_vItem!);
        ada.TapItem(items.Last(item => item.a_eGrade == kind.Grade && item.a_iUpgrade == kind.Level));
    }

    private void Sale()
    {
        // Sell all items of the two lowest grades.
        int itemsBefore = Hero.a_vITEMs.Count;
        ada.Press(Key.I);
        Tap("bulkSell", "grade0", "grade1", "sellMarked", "OK");
        ada.WaitFor(() => Hero.a_vITEMs.Count < itemsBefore);
        EscapeToTown();
    }

    private void Training()
    {
        // Only mercenaries can train. Let everybody hire the hero.
        TapSideButton("mercenaryOff");
        Tap("everybody", "register");

        TapSideButton("training");
        ada.StartTraining().TrainUntil(() => ada.MercenaryData.a_iMiniGameScore > 500);
        Tap("close");

        TapSideButton("mercenaryOn");
        Tap("resign");
    }

    /// <summary>Unfolds the buttons on the right of the town, and taps one of them.</summary>
    private void TapSideButton(string button)
    {
        // An open button group folds by itself, perhaps just before the click.
        ada.WaitFor(() => !ada.CanTap("friends"));
        Tap("more", button);
    }

    /// <summary>Opens a stage of the first chapter on the world map.</summary>
    private void OpenStage(int number)
    {
        Tap("adventure");
        ada.WaitForScene(KQ_Constant.m_strSceneStage);
        EscapeUntil(() => ada.CanTap("chapters"));
        while (ada.TextOf("chapterNumber") != "Chapter 1")
        {
            ada.Press(Key.Left);
            ada.WaitFor(() => ada.CanTap("chapters"));
        }

        Tap($"stage{number}");
    }
}
