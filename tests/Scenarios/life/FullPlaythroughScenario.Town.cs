using static Orvane.Game.KQ_ItemGradeType;
using static Orvane.Game.KQ_TutorialTYPE;

namespace Orvane.Scenarios;

// The first hour of the game, and everything that players do in town.
public sealed partial class FullPlaythroughScenario
{
    private void IntroAndLessons()
    {
        ada = scenario.StartFirstDay().SignIn("Ada").Choose("saber");
        Enter(() => ada.Tap("start")).FightByHand();
        ada.Press(Key.Enter);

        TutorialScenarios.Follow(ada.RunTo(Town), Adventure);
        Enter(() => { }).FightByHand();
        Tap("next");

        TutorialScenarios.Follow(ada, Reinforce);
        EscapeToTown();
        ada.SettleInTown().AssertInSync();
        OpenStage(3);
        Enter(() => Tap("start")).FightByHand();
        Tap("lobby");

        TutorialScenarios.Follow(ada.RunTo(Town), Skill);
        EscapeToTown();
    }

    private void FirstRewards()
    {
        Assert.True(ada.Missions.GetMission(KQ_MissionMGR.m_iNEWBIE_ATTEND_START_ID)!.a_bRewarded);
        Tap("challenge", "claim");
        ada.WaitForText("Chapter 1 challenges (1/8)");
    }

    private void Bag()
    {
        var worn = Hero.GetGearItem(KQ_EquipPart.weapon)!;
        ada.Press(Key.I);
        ada.SettleInInventory().Tap("gear/weapon");
        Tap("worn/equip");
        Assert.Null(Hero.GetGearItem(KQ_EquipPart.weapon));
        ada.SettleInInventory().TapItem(worn);
        Tap("chosenItem/equip");
        Assert.Equal(worn, Hero.GetGearItem(KQ_EquipPart.weapon));
        EscapeToTown();
    }

    private void Skills()
    {
        long gold = ada.Account.a_lGold;
        ada.Press(Key.K);
        Tap("takedown/first", "raiseGold/button");
        ada.WaitFor(() => ada.Account.a_lGold < gold);
        EscapeToTown();
    }

    private void Shop() => Draw(1001);

    private void Draws() => Draw(1005);

    private void Draw(int offer)
    {
        int items = Hero.a_vITEMs.Count;
        ada.Press(Key.P);
        ada.SettleInShop().TapShopTab("gear");
        ada.Tap(ada.Card(offer));
        Tap("confirm", "open");
        EscapeToTown();
        Assert.True(Hero.a_vITEMs.Count > items);
    }

    private void Mail()
    {
        long gold = ada.Account.a_lGold;
        Tap("mail", "collectAll");
        ada.WaitFor(() => ada.Account.a_lGold > gold);
    }

    private void Friend()
    {
        TapSide("friends");
        Tap("findTab", "accept", "friendsTab");
        ada.WaitForText("1 / 30");
    }

    private void Gift()
    {
        TapSide("friends");
        Tap("giftAll");
    }

    private void Guild()
    {
        TapSide("guild");
        ada.RunTo(KQ_Constant.m_strSceneGuild).CloseHelp("guild.html").TapInRow("Old Oak Inn", "join");
        ada.WaitFor(() => ada.IsOnline(GROUP_TYPE.CHAT_GUILD));
        EscapeToTown();
    }

    private void Smithy()
    {
        ada.Press(Key.I);
        Work("grow", (advanced, 1), (normal, 1), "startGrowth", "Levelled up");
        Work("mix", (rare, 20), (rare, 20), "startMix", "Combined");
        Work("advance", (rare, 20), null, "startAdvance", "Upgraded");
        Work("transcend", (imperishability, 20), (imperishability, 1), "startTranscend", "Transcended");
        EscapeToTown();

        void Work(
            string mode,
            (KQ_ItemGradeType, int) target,
            (KQ_ItemGradeType, int)? material,
            string start,
            string result
        )
        {
            Pick(target);
            Tap($"chosenItem/{mode}");
            if (material != null)
                Pick(material.Value);
            Tap(start);
            if (mode == "grow")
                ada.Agree("Level up this item?");
            ada.WaitForText(result);
            Tap("done");
            EscapeUntil(() => ada.Inventory.IsEquipMode);
        }

        void Pick((KQ_ItemGradeType, int) kind) =>
            ada.SettleInInventory()
                .TapItem(
                    ada.Inventory.a_vTabItemList.Select(slot => slot.a_vItem!)
                        .Last(item => (item.a_eGrade, item.a_iUpgrade) == kind)
                );
    }

    private void Sale()
    {
        int items = Hero.a_vITEMs.Count;
        ada.Press(Key.I);
        Tap("bulkSell", "grade0", "grade1", "sellMarked", "OK");
        ada.WaitFor(() => Hero.a_vITEMs.Count < items);
        EscapeToTown();
    }

    private void Training()
    {
        TapSide("mercenaryOff");
        Tap("everybody", "register");
        TapSide("training");
        ada.StartTraining().TrainUntil(() => ada.MercenaryData.a_iMiniGameScore > 500);
        Tap("close");
        TapSide("mercenaryOn");
        Tap("resign");
    }

    private void TapSide(string button)
    {
        // An open button group folds by itself, perhaps just before the click.
        ada.WaitFor(() => !ada.CanTap("friends"));
        Tap("more", button);
    }

    private void OpenStage(int node)
    {
        Tap("adventure");
        ada.RunTo(KQ_Constant.m_strSceneStage);
        EscapeUntil(() => ada.CanTap("chapters"));
        while (ada.TextOf("chapterNumber") != "Chapter 1")
        {
            ada.Press(Key.Left);
            ada.WaitFor(() => ada.CanTap("chapters"));
        }

        Tap($"stage{node}");
    }
}
