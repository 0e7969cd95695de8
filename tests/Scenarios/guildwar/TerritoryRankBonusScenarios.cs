using Orvane.Service;
using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Scenarios;

/// <summary>Tests the smithy bonus of the week's best territory fighter.</summary>
public sealed class TerritoryRankBonusScenarios : SmithyVisit
{
    private const int GuildSkill = 2;

    private static readonly TimeSpan Week = TimeSpan.FromDays(7);

    private KQ_GrowItemCtrl Panel => Screen.GrowPanel!;

    [Fact]
    public void The_level_up_preview_matches_the_result_when_the_weekly_bonus_changes()
    {
        Begin([new(legend), new(rare), new(rare)], (hero, _) =>
            WarStandings.AddBattle(
                hero.Service,
                Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawn").Id,
                hero.Account,
                1,
                300
            )
        );
        Player.GoTo("ui_castle_town01").SettleInTown().EnterStage(StageIds.Adventure);
        Scenario.Advance(Week);
        Player.WaitFor(() => KQ_ChattingMGR.a_inst.a_vChatLog.Exists(line => line.a_strMSG.Contains("fame")));
        Player.Wait(1);
        Assert.Equal(0, Account.a_vGuildPersonalInfo.a_iLastWeekRanking);

        Player.GoTo("ui_scene_inventory").WaitFor(() => Account.a_vGuildPersonalInfo.a_iLastWeekRanking == 1);
        Player.Wait(1);
        Player.SettleInInventory();
        Open("grow", 0);
        Player.TapItem(Item(1));
        Assert.EndsWith("+15%", Player.TextOf("landBonus"));
        Player.Picture("bonus");
        long worth = Growth.GetMaterialExperience(Item(1));
        var expected = Item(0).Copy(item => Growth.AddExperience(item, worth + worth * (GuildSkill + 15) / 100));
        Assert.Equal((expected.a_iUpgrade, expected.a_lEXP), Grow());

        Player.TapItem(Item(2));
        Scenario.Advance(Week);
        Player.WaitForText("Weekly territory rank: +0%");
        expected = Item(0).Copy(item => Growth.AddExperience(item, worth + worth * GuildSkill / 100));
        Assert.Equal((expected.a_iUpgrade, expected.a_lEXP), Grow());
    }

    private (int Level, long Experience) Grow()
    {
        var foreseen = (Panel.a_vVirtualItem!.a_iUpgrade, Panel.a_vVirtualItem.a_lEXP);
        Screen.StartGrowth();
        AwaitResult("Levelled up");
        Assert.Equal(foreseen, (Item(0).a_iUpgrade, Item(0).a_lEXP));
        CloseResult();
        return foreseen;
    }
}
