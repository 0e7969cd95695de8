using Orvane.Service;
using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the smithy bonus of the week's best territory fighter: materials give a gear item more experience.
/// </summary>
public sealed class TerritoryRankBonusScenarios : SmithyVisit
{
    // Bonuses in percent. Every guild has its weapon skill from the beginning.
    private const int BonusOfGuildSkill = 2;
    private const int BonusOfRank = 15;

    private static readonly TimeSpan Week = TimeSpan.FromDays(7);

    private KQ_GrowItemCtrl Panel => Screen.GrowPanel!;

    /// <summary>The best fighter of a week gets a bonus in the next one: materials give gear more experience.</summary>
    [Fact]
    public void The_level_up_preview_matches_the_result_when_the_weekly_bonus_changes()
    {
        const int FirstTerritory = 1;
        var weapon = new BagItem(legend);
        var firstMaterial = new BagItem(rare);
        var secondMaterial = new BagItem(rare);
        Begin([weapon, firstMaterial, secondMaterial], (hero, _) =>
        {
            // This hero is the only one who has won points in a territory this week, and therefore the best fighter.
            int guild = Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawn").Id;
            WarStandings.AddBattle(hero.Service, guild, hero.Account, FirstTerritory, points: 300);
        });

        // The week ends during a stage. The chat announces the hero's reward, which is fame, but the game learns the
        // new rank only afterwards.
        Player.GoTo(KQ_Constant.m_strSceneTown).SettleInTown().EnterStage(StageIds.Adventure);
        Scenario.Advance(Week);
        Player.WaitFor(() => Player.HasRead("fame"));
        Player.Wait(1);
        Assert.Equal(0, Account.a_vGuildPersonalInfo.a_iLastWeekRanking);
        Player.GoTo(KQ_Constant.m_strSceneInven).WaitFor(() => Account.a_vGuildPersonalInfo.a_iLastWeekRanking == 1);
        Player.Wait(1);
        Player.SettleInInventory();

        // With the bonus, the first material brings more experience than without it.
        Open("grow", weapon);
        Player.TapItem(Item(firstMaterial));
        Assert.EndsWith($"+{BonusOfRank}%", Player.TextOf("landBonus"));
        Player.Picture("bonus");
        long experience = Growth.GetMaterialExperience(Item(firstMaterial));
        AssertLevelUp(experience + experience * (BonusOfGuildSkill + BonusOfRank) / 100);

        // The next week ends while the second material is selected. The preview changes at once.
        Player.TapItem(Item(secondMaterial));
        Scenario.Advance(Week);
        Player.WaitForText("Weekly territory rank: +0%");
        AssertLevelUp(experience + experience * BonusOfGuildSkill / 100);

        // Levels up the weapon. The preview and the result must contain this experience.
        void AssertLevelUp(long addedExperience)
        {
            var expectedWeapon = Item(weapon).Copy(item => Growth.AddExperience(item, addedExperience));
            var preview = Panel.a_vVirtualItem!;
            Assert.Equal(expectedWeapon.a_iUpgrade, preview.a_iUpgrade);
            Assert.Equal(expectedWeapon.a_lEXP, preview.a_lEXP);

            Screen.StartGrowth();
            AwaitResult("Levelled up");
            Assert.Equal(expectedWeapon.a_iUpgrade, Item(weapon).a_iUpgrade);
            Assert.Equal(expectedWeapon.a_lEXP, Item(weapon).a_lEXP);
            CloseResult();
        }
    }
}
