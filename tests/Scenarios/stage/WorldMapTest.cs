using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Base class of tests on the world map. It shows the stages of one chapter. A click on a stage opens a window where
/// the player prepares for it.
/// </summary>
public abstract class WorldMapTest : IDisposable
{
    protected const string Map = KQ_Constant.m_strSceneStage;

    /// <summary>Some other menu, to leave the map and come back.</summary>
    protected const string OtherMenu = "ui_scene_skill";

    protected readonly Scenario scenario = new();

    public void Dispose()
    {
        scenario.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>
    /// Starts a player on the map. Veterans have cleared as many stages as they have levels, minus one: at level 15,
    /// all of chapter 1 and two of chapter 2.
    /// </summary>
    protected Player StartOnMap(int level, Action<Hero, Ledger>? prepare = null) =>
        WaitForMap(scenario.StartHero(Map, level, prepare: prepare));

    /// <summary>Starts a player on the map, and clicks a stage of the hero's chapter.</summary>
    protected Player StartAtStage(int number, int level, Action<Hero, Ledger>? prepare = null) =>
        OpenStage(StartOnMap(level, prepare), number);

    protected static Player WaitForMap(Player player)
    {
        player.WaitFor(() => player.CanTap("chapters") && player.Find("popup_wait") == null, Player.FramesToAScene);
        return player;
    }

    protected static Player ReopenMap(Player player) => WaitForMap(player.GoTo(OtherMenu).GoTo(Map));

    /// <summary>Clicks a stage of the chapter on the map, and waits for its window.</summary>
    protected static Player OpenStage(Player player, int number)
    {
        player.WaitAndTap($"stage{number}");
        player.WaitFor(() => player.CanTap("repeat"));
        player.Wait(0.3f);
        return player;
    }

    /// <summary>Waits for the window of a stage, such as "2-1" for the first of chapter 2.</summary>
    protected static void WaitForStageWindow(Player player, string stage) =>
        player.WaitFor(() => player.CanTap("start") && player.TextOf("prepare/number") == stage, Player.FramesToAScene);

    /// <summary>
    /// Presses a button that sweeps or repeats the stage. The game first asks which items it shall sell automatically,
    /// and this keeps the suggested answer.
    /// </summary>
    protected static void StartWithSuggestedSaleRule(Player player, string button)
    {
        player.WaitAndTap(button);
        player.WaitAndTap("saveRule");
    }

    /// <summary>Starts a sweep of one run of the stage whose window is open.</summary>
    protected static void StartSweepOfOneRun(Player player) => StartWithSuggestedSaleRule(player, "sweepOne");

    /// <summary>After a run, the map may suggest better gear. This declines it until the condition is true.</summary>
    protected static void DeclineBetterGearUntil(Player player, Func<bool> condition) =>
        player.WaitFor(
            () =>
            {
                KQ_ShiftItemMGR.a_inst.a_vCtrl.OrNull()?.DoNextStep(bEquip: false);
                return condition();
            },
            Player.FramesToAScene
        );

    protected static KQ_StageData GetStageRow(Player player, int stageId) =>
        player.HeroRecord.GetStageDB(stageId)!.a_vStageData!;

    /// <summary>Fills the hero's bag with armour, except for some free slots.</summary>
    protected static void FillBag(Hero hero, Ledger ledger, int freeSlots)
    {
        var armour = KQ_ItemData.GetItemData(100101)!;
        while (!hero.Record.IsFullInventory(freeSlots + 1))
            ledger.GrantItem(hero, Items.CreateItem(armour, KQ_ItemGradeType.normal));
    }
}
