namespace Orvane.Game.Tests;

public class AncientForceTests : RecordTest
{
    private const string Own = "Slot Index=0;Serial No=77;SetGroupID=500";

    private readonly KQ_CharacterDB hero;

    public AncientForceTests() => hero = OwnHero();

    [Fact]
    public void The_last_row_of_an_ancient_set_wins_and_rows_of_other_heroes_are_skipped()
    {
        Assert.True(
            Account.LoadAncient(
                Rows(
                    Own + ";Applying=1",
                    "Slot Index=0;Serial No=78;SetGroupID=600",
                    "Slot Index=2;SetGroupID=600",
                    Own + ";Applying=2;Liberate=2;Resource0=5;Resource2=7"
                )
            )
        );

        var record = Assert.Single(hero.a_dicAncientForce).Value;
        Assert.Equal((false, false), (record.a_bApplying, record.a_bLiberate));
        Assert.Equal([5, 0, 7], record.a_lResources);
        Assert.Equal(2, Game.LogLines.Count(line => line.Contains("is ignored")));
    }

    [Theory]
    [InlineData("Applying=0;RegPart=1023", 0, 10)]
    [InlineData("Applying=1;RegPart=1023;Resource0=1000;Resource2=2000", 75, 25)]
    [InlineData("Applying=1;RegPart=1023;Resource1=9000", 95, 29)]
    [InlineData("Applying=1;RegPart=1023", 50, 20)]
    [InlineData("Applying=1;RegPart=513;Resource0=100", 10.83f, 12.16f)]
    [InlineData("Applying=1;Resource0=996", 8.3f, 11.66f)]
    [InlineData("Applying=1;Liberate=1", 100, 30)]
    public void Ancient_progress_and_soul_buff_are_truncated_to_two_decimals(string fields, float progress, float buff)
    {
        Account.LoadAncient(Rows($"{Own};{fields}"));

        Assert.Equal((progress, buff), (hero.GetAncientApplyingProgress(0, 0), hero.GetAncientSoulBuffRatio()));
    }

    [Theory]
    [InlineData(1, FireSet + 9, 7, true)]
    [InlineData(0, FireSet + 9, 7, false)]
    [InlineData(1, FireSet + 9, 5, false)]
    [InlineData(1, IceSet, 7, false)]
    public void The_ancient_skill_needs_a_complete_unlocked_set_of_the_highest_grade(
        int liberated,
        int lastItem,
        int lastGrade,
        bool earned
    )
    {
        Charts.AddAllSkill(hero);
        hero.EquipSkill(Skill(hero, 3), KQ_SkillSLOT.ancient_Active);
        WearSet(hero, FireSet, "Grade=7");
        hero.EquipGEAR(Gear(lastItem, $"Grade={lastGrade}"));

        Account.LoadAncient(Rows($"{Own};Liberate={liberated}"));
        Assert.Equal(earned ? 5000 : null, hero.GetSKILL(KQ_SkillSLOT.ancient_Active)?.a_iID);

        hero.ReleaseGEAR(KQ_EquipPart.weapon);
        Assert.Null(hero.GetSKILL(KQ_SkillSLOT.ancient_Active));
    }

    [Fact]
    public void A_preview_replaces_the_visible_gear_unless_a_set_is_applied()
    {
        WearSet(hero, IceSet);
        for (int tries = 0; tries < 20 && hero.a_vITEMs.Count == 0; tries++)
            Charts.EquipItemForAncientforce(hero, FireSet);
        Assert.Equal(
            [500, 501, 502, 503, 504, 505, 506, 607, 608, 609],
            hero.a_vGEARs[..10].Select(gear => gear!.a_vItemData!.a_iID)
        );

        Account.LoadAncient(Rows(Own + ";Applying=1"));
        Charts.EquipItemForAncientforce(hero, IceSet);
        Assert.Equal(7, hero.a_vITEMs.Count);
    }

    [Fact]
    public void Ancient_passives_and_parts_map_to_their_flag_bits()
    {
        hero.a_eAncientPassive = KQ_AncientPassiveFlag.britrah | KQ_AncientPassiveFlag.final;

        Assert.Equal(
            [2, 5],
            Enumerable.Range(0, 40).Where(category => hero.IsAncientPassive((KQ_InfluenceType)category))
        );
        Assert.Equal(
            [0, 9],
            Enumerable
                .Range(0, 256)
                .Where(part => KQ_AncientForce.IsRegPart((KQ_EquipPart)part, (KQ_AncientPartFlag)(513 + 1024)))
        );
    }
}
