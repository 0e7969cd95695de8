namespace Orvane.Scenarios;

public partial class Player
{
    /// <summary>The element that the daily dungeon offers today for a key. Others cost odin.</summary>
    public KQ_ElementType ElementOfToday =>
        InGame(() => KQ_DayDungeonCtrl.GetElementType(Account.GetCharacterDB()!.GetTodayReward()));

    /// <summary>True if the result window of the current stage shows a victory.</summary>
    public bool SeesVictory => Stage.a_vResultUI.OrNull()?.a_eResult == KQ_StageResult.Perfect;

    /// <summary>
    /// How much each member of a raid has contributed to the fight, from 0 to 1. The player's own share is the first.
    /// </summary>
    public float[] RaidContributions => Stage.a_vGamePanel!.a_fRaidContribution;

    /// <summary>Presses a button in the town, and waits for the window that it opens.</summary>
    public Player OpenTownWindow(string button, string window)
    {
        WaitAndTap(button);
        WaitFor(() => Find(window) != null, 3000);
        Wait(0.5f);
        return this;
    }

    // The help of each menu opens on the first visit. Close it with CloseHelp.
    public Player OpenDailyDungeon() => OpenTownWindow("daily", "day_dungeon_prepare_popup");

    public Player OpenTower() => OpenTownWindow("kaya", "tower_of_kaya_prepare_popup");

    public Player OpenTrial() => OpenTownWindow("valor", "subjugate_prepare_popup");

    /// <summary>Opens the menu in which players choose between a party raid and a live raid.</summary>
    public Player OpenRaids() => OpenTownWindow("raid", "popup_raid_select");

    /// <summary>Closes the help page that a menu opens on the first visit.</summary>
    public Player CloseHelp(string page)
    {
        string name = InGame(() => PageAddress.NameOf(PageAddress.Resolve($"{PageAddress.OwnFolder}en/{page}")!));
        WaitFor(() => Find("popup_inapp_webview") != null && TextOf("popup_inapp_webview/title") == name);
        Wait(0.3f);
        Picture(page.Replace(".html", ""));
        PressEscape();
        Wait(0.5f);
        return this;
    }

    /// <summary>Selects an element and a reward rate in the menu of the daily dungeon. Rate 1 costs nothing.</summary>
    public void ChooseDailyDungeon(KQ_ElementType element, int rate)
    {
        WaitAndTap("dailyElements");
        WaitAndTap(element.ToString().ToLowerInvariant());
        WaitAndTap("dailyRate");
        WaitAndTap($"rate{rate}");
    }

    /// <summary>Returns the ID of the easy daily dungeon of this element.</summary>
    public static int DailyDungeonOf(KQ_ElementType element) => StageIds.DailyDungeon + 100 * (int)element;

    /// <summary>Enters the hall where players wait for a live raid.</summary>
    public Player EnterRaidHall(bool inviteOnly = false)
    {
        OpenRaids();
        if (inviteOnly)
            Tap("inviteOnly");
        Tap("liveRaid");
        WaitForScene(KQ_Constant.m_strSceneRTRaid).WaitFor(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.IsReady());
        Wait(0.5f);
        return this;
    }

    /// <summary>True if the fight of a live raid has begun, and this number of players is there.</summary>
    public bool IsInLiveRaid(int playerCount) =>
        InGame(() =>
            KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true } stage
            && stage.a_vDicCHARs.Count == playerCount
            && KQ_GameMGR.a_fRealTimeRaidStartOldTime == 0
        );

    /// <summary>
    /// Runs an action that leads into a new stage with this ID, and returns at the first playable frame.
    /// </summary>
    public Player EnterStageBy(int stageId, Action press)
    {
        var before = InGame(() => KQ_UIBase.a_vCurrentUI);
        press();
        WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true } stage && stage != before,
            FramesToAScene
        );
        Assert.Equal(stageId, Stage.a_vStageDB!.a_vStageData!.a_iID);
        return this;
    }

    public Player FightAndWin(float seconds = 400)
    {
        Assert.Equal(KQ_StageResult.Perfect, Fight(seconds: seconds).Stage.a_vResultUI!.a_eResult);
        Wait(1.5f);
        return this;
    }

    /// <summary>Returns the living unit of the current stage with this ID, or null if there is none.</summary>
    public KQ_UnitBase? FindLiving(int unitId)
    {
        var unit = Stage.FindUnit<KQ_UnitBase>(unitId).OrNull();
        return unit == null || unit.IsDie() ? null : unit;
    }

    /// <summary>Waits until the boss has appeared, and returns it.</summary>
    public KQ_UnitBase WaitForBoss(int unitId)
    {
        WaitInFight(() => FindLiving(unitId) != null, seconds: 100, what: $"boss {unitId}");
        return FindLiving(unitId)!;
    }

    /// <summary>
    /// Waits until the boss has appeared, and kills it with a single hit. Only for stages with a room.
    /// </summary>
    public void KillBoss(int unitId)
    {
        var boss = WaitForBoss(unitId);
        ReportHit(boss, boss.a_iHP);
        WaitFor(() => FindLiving(unitId) == null);
    }

    /// <summary>Lets the player's hero die. Only for stages with a room.</summary>
    public void DieInRoom() => ReportHit(HeroInStage, damage: 1_000_000);

    /// <summary>Lets a hero die in a stage without a room, such as the tower or a party raid.</summary>
    public static void KillHero(KQ_CharacterCtrl hero)
    {
        hero.SetHP(0);
        hero.Start(hero.OnDIE());
    }

    /// <summary>Returns how much of a resource the bosses of the current stage have dropped for the player.</summary>
    public int DroppedAmountOf(KQ_ResourceType type) =>
        Stage.a_vReinforceMaterialData!.a_DicLog.GetValueOrDefault(type);

    /// <summary>Waits for a message box with this text, and presses its default button.</summary>
    public void ConfirmMessageBox(string text)
    {
        WaitForText(text);
        Wait(0.4f);
        Press(Key.Enter);
        Wait(0.3f);
    }
}
