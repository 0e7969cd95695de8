namespace Orvane.Scenarios;

// One round of each mode, in the order of the day's timetable.
public sealed partial class FullPlaythroughScenario
{
    private Player bo = null!;

    private IEnumerable<KQ_UnitBase> Monsters =>
        ada.Stage.a_dicUNIT.Values.Where(unit => unit.a_vSpawnData != null && !unit.IsDie());

    private void BoostedStage()
    {
        OpenStage(12);
        Tap("goldBoost/slot");
        Win(Enter(() => Tap("start")));
        Tap("lobby");
    }

    private void DailyDungeon()
    {
        Open("daily", "daily.html");
        Tap("dailyElements", KQ_DayDungeonCtrl.GetElementType(Hero.GetTodayReward()).ToString().ToLowerInvariant());
        Tap("easy", "dailyRate", "rate1");
        Win(Enter(() => Tap("dailyStart")));
        Tap("lobby");
    }

    private void Tower()
    {
        Open("kaya", "kaya.html");
        Win(Enter(() => ada.Press(Key.Enter)));
        Tap("lobby");
    }

    private void PartyRaid()
    {
        Tap("raid");
        Open("partyRaid", "raid.html");
        Tap("card3", "raidCompanion1", "invite", "raidCompanion2", "invite");
        Win(Enter(() => ada.Press(Key.Enter)));
        EscapeUntil(() => ada.CanTap("lobby"));
        Tap("lobby");
    }

    private void Arena()
    {
        Open("arena", "arena.html");
        Enter(() => Tap("arenaStart")).WaitForDuel().FightByItself().WaitForDuelResult();
        Tap("done");
    }

    private void Territory()
    {
        TapSide("territory");
        Tap("ready", "byRating");
        Enter(() => Tap("startBattle")).FightByItself();
        Tap("lobby");
        ada.RunTo(KQ_Constant.m_strSceneGuild);
        EscapeToTown();
    }

    private void Melee()
    {
        scenario.AdvanceTo(12, 10);
        Tap("arena");
        Enter(() => Tap("enterMelee"));
        Tap("fight");
        ada.Agree("Switch between");

        // A hit would cancel the countdown for leaving.
        ada.FightByItself(() => Monsters.Any()).FightByItself(() => !Monsters.Any());
        Leave();
    }

    private void FreeFight()
    {
        scenario.AdvanceTo(12, 31);
        Tap("arena");
        Enter(() => Tap("enterMelee")).FightByItself(() => ada.Stage.a_vMainChar!.a_iFreeFightPoint > 0);
        scenario.AdvanceTo(12, 40);
        Tap("claim");
    }

    private void Battlefield()
    {
        scenario.AdvanceTo(13, 10);
        Open("battlefield", "battlefield.html");
        Enter(() => Tap("fieldEnter")).FightByItself(() => ada.Stage.a_vMainChar!.a_iMonsterKILL > 2);
        Leave();
    }

    private void Trial()
    {
        scenario.AdvanceTo(14);
        Open("valor", "suppression.html");
        Tap("level0");
        Enter(() => Tap("trialStart"));
        scenario.Advance(TimeSpan.FromMinutes(1));
        ada.FightByItself(() => ada.Stage.a_vReinforceMaterialData!.a_iReceiveIndex > 0);
        Leave();
        ada.SettleInTown();
        Tap("valorRewards", "free");
        ada.Agree("Collect now?");
        ada.Agree("Drops collected.");
    }

    private void Plunder()
    {
        scenario.AdvanceTo(18, 5);
        Tap("plunder");
        Enter(() => Tap("attack")).FightByItself(() => Monsters.Any(unit => unit.a_iHP < unit.a_iMaxHP));
        Leave();
    }

    private void Duels()
    {
        scenario.Meets = Meets.Nothing;
        bo = scenario.StartInTown("Bo", 25);
        scenario.Meets = Meets.Everything;

        Challenge("duelCopy");
        Enter(() => { }).WaitForDuel().FightByItself().WaitForDuelResult();
        Tap("done");

        Challenge("duelLive");
        Enter(() => bo.Agree("Ada challenges you")).WaitForDuel().FightByItself().WaitForDuelResult();
        Tap("done");
        bo.WaitForDuelResult().Tap("done");
        bo.SettleInTown().AssertInSync();

        void Challenge(string button)
        {
            long other = bo.Account.a_lSerialNO;
            ada.SettleInTown().WaitFor(() => ada.Town.FindCHAR(other).Exists());

            // The unfolded buttons on the right may cover the other player.
            ada.Town.FoldRightGroup(true);
            ada.TapAt(ada.Idle().PointAt(ada.Town.FindCHAR(other)!));
            Tap(button);
            ada.TapButton("text_key_ui_ok");
        }
    }

    private void LiveRaid()
    {
        Tap("raid", "liveRaid");
        bo.OpenContent("raid", "popup_raid_select").Tap("liveRaid");
        ada.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_RealTimeRaidUI { a_vDicCHARs.Count: 2 }, Player.FramesToAScene);
        Tap("startRaid");
        Enter(() => ada.Agree("with 2 players"));
        scenario.Quit(bo);
        Win(ada);
        Tap("exit");
    }

    /// <summary>Opens a keeper's menu for the first time, which shows its help page.</summary>
    private void Open(string button, string page)
    {
        Tap(button);
        ada.CloseHelp(page);
    }

    private Player Enter(Action press)
    {
        press();
        ada.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true },
            Player.FramesToAScene,
            Player.FightFrame
        );
        played.Add(ada.Stage.a_eStageType);
        return ada;
    }

    private static void Win(Player player) =>
        Assert.InRange(
            player.FightByItself().Stage.a_vResultUI!.a_eResult,
            KQ_StageResult.Perfect,
            KQ_StageResult.NotBad
        );

    private void Leave()
    {
        EscapeUntil(() => ada.CanTap("exit"));
        Tap("exit");
    }
}
