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

    /// <summary>
    /// To level up gear, the smithy uses up materials. They give more experience because of the guild's weapon skill.
    /// The guild's best fighter of a week gets a second bonus for the next week.
    /// </summary>
    [Fact]
    public void The_level_up_preview_matches_the_result_when_the_weekly_bonus_begins_and_ends()
    {
        var weapon = new BagItem(legend);
        var firstMaterial = new BagItem(rare);
        var secondMaterial = new BagItem(rare);
        StartAsBestFighter(weapon, firstMaterial, secondMaterial);

        // The second bonus begins with the new week.
        EndWeekDuringStage();
        ReturnToInventory();

        // Both bonuses count for the first material.
        OpenSmithy("grow", weapon);
        Player.TapItem(Item(firstMaterial));
        Assert.EndsWith($"+{BonusOfRank}%", Player.TextOf("landBonus"));
        Player.Picture("bonus");
        LevelUpAndCompareWithPreview(weapon, firstMaterial, bonusPercent: BonusOfGuildSkill + BonusOfRank);

        // The next week ends while the second material is selected. The hero has not fought again, so the second bonus
        // disappears from the preview at once.
        Player.TapItem(Item(secondMaterial));
        Scenario.AdvanceClock(Week);
        Player.WaitForText("Weekly territory rank: +0%");
        LevelUpAndCompareWithPreview(weapon, secondMaterial, bonusPercent: BonusOfGuildSkill);
    }

    /// <summary>Starts with a hero who is the guild's best fighter of this week, because there is no other.</summary>
    private void StartAsBestFighter(params BagItem[] items)
    {
        const int FirstTerritory = 1;
        StartWithItems(items, (hero, _) =>
        {
            int guild = Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawn").Id;
            WarStandings.AddBattle(hero.Service, guild, hero.Account, FirstTerritory, points: 300);
        });
    }

    /// <summary>Lets the week end during a stage, where the game does not load the hero's new rank.</summary>
    private void EndWeekDuringStage()
    {
        Player.GoTo(KQ_Constant.m_strSceneTown).ArriveInTown().EnterStage(StageIds.Adventure);
        Scenario.AdvanceClock(Week);

        // The chat announces another reward for the rank, which is fame.
        Player.WaitFor(() => Player.ChatContains("fame"));
        Player.Wait(1);
        Assert.Equal(0, Account.a_vGuildPersonalInfo.a_iLastWeekRanking);
    }

    /// <summary>Leaves the stage. The game then loads the rank, so that the smithy can calculate the bonus.</summary>
    private void ReturnToInventory()
    {
        Player.GoTo(KQ_Constant.m_strSceneInven).WaitFor(() => Account.a_vGuildPersonalInfo.a_iLastWeekRanking == 1);
        Player.Wait(1);
        Player.WaitForInventory();
    }

    private void LevelUpAndCompareWithPreview(BagItem weapon, BagItem material, int bonusPercent)
    {
        long experience = Growth.GetMaterialExperience(Item(material)) * (100 + bonusPercent) / 100;
        var expectedWeapon = Item(weapon).Copy(item => Growth.AddExperience(item, experience));

        var preview = Panel.a_vVirtualItem!;
        Assert.Equal(expectedWeapon.a_iUpgrade, preview.a_iUpgrade);
        Assert.Equal(expectedWeapon.a_lEXP, preview.a_lEXP);

        Screen.StartGrowth();
        WaitForResult("Levelled up");
        Assert.Equal(expectedWeapon.a_iUpgrade, Item(weapon).a_iUpgrade);
        Assert.Equal(expectedWeapon.a_lEXP, Item(weapon).a_lEXP);
        CloseResult();
    }
}
