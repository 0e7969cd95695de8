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

    [Fact]
    public void The_level_up_preview_matches_the_result_when_the_weekly_bonus_changes()
    {
        const int Weapon = 0;
        const int FirstMaterial = 1;
        const int SecondMaterial = 2;
        const int FirstTerritory = 1;
        Begin([new(legend), new(rare), new(rare)], (hero, _) =>
        {
            int guild = Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawn").Id;
            WarStandings.AddBattle(hero.Service, guild, hero.Account, FirstTerritory, 300);
        });

        // The week ends during a stage. The game learns the new rank only afterwards.
        Player.GoTo(KQ_Constant.m_strSceneTown).SettleInTown().EnterStage(StageIds.Adventure);
        Scenario.Advance(Week);
        Player.WaitFor(() => Player.HasRead("fame"));
        Player.Wait(1);
        Assert.Equal(0, Account.a_vGuildPersonalInfo.a_iLastWeekRanking);
        Player.GoTo(KQ_Constant.m_strSceneInven).WaitFor(() => Account.a_vGuildPersonalInfo.a_iLastWeekRanking == 1);
        Player.Wait(1);
        Player.SettleInInventory();

        // With the bonus, the first material brings more experience than without it.
        Open("grow", Weapon);
        Player.TapItem(Item(FirstMaterial));
        Assert.EndsWith($"+{BonusOfRank}%", Player.TextOf("landBonus"));
        Player.Picture("bonus");
        long experience = Growth.GetMaterialExperience(Item(FirstMaterial));
        AssertLevelUp(experience + experience * (BonusOfGuildSkill + BonusOfRank) / 100);

        // The next week ends while the second material is selected. The preview changes at once.
        Player.TapItem(Item(SecondMaterial));
        Scenario.Advance(Week);
        Player.WaitForText("Weekly territory rank: +0%");
        AssertLevelUp(experience + experience * BonusOfGuildSkill / 100);

        // Levels up the weapon. The preview and the result must contain this experience.
        void AssertLevelUp(long addedExperience)
        {
            var expectedWeapon = Item(Weapon).Copy(item => Growth.AddExperience(item, addedExperience));
            var preview = Panel.a_vVirtualItem!;
            Assert.Equal(expectedWeapon.a_iUpgrade, preview.a_iUpgrade);
            Assert.Equal(expectedWeapon.a_lEXP, preview.a_lEXP);

            Screen.StartGrowth();
            AwaitResult("Levelled up");
            Assert.Equal(expectedWeapon.a_iUpgrade, Item(Weapon).a_iUpgrade);
            Assert.Equal(expectedWeapon.a_lEXP, Item(Weapon).a_lEXP);
            CloseResult();
        }
    }
}
