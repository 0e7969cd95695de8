namespace Orvane.Game.Tests;

/// <summary>
/// Tests ancient sets. A player selects one of them, registers its items and offers tributes, until it is unlocked.
/// </summary>
public class AncientForceTests : RecordTest
{
    /// <summary>A row of a reply about the fire set of the player's hero.</summary>
    private const string FireSetRow = "Slot Index=0;Serial No=77;SetGroupID=500";

    // The registered items are a bit mask of ten bits.
    private const string AllItems = "RegPart=1023";
    private const string TwoItems = "RegPart=513";

    private const int HighestGrade = 7;

    private readonly KQ_CharacterDB hero;

    public AncientForceTests() => hero = OwnHero();

    [Fact]
    public void The_last_row_of_an_ancient_set_wins_and_rows_of_other_heroes_are_skipped()
    {
        const string otherSerialNumber = "Slot Index=0;Serial No=78;SetGroupID=600";
        const string otherSlot = "Slot Index=2;SetGroupID=600";

        // The set is selected or unlocked only if the value is 1.
        const string lastRow = $"{FireSetRow};Applying=2;Liberate=2;Resource0=5;Resource2=7";
        Assert.True(Account.LoadAncient(Rows($"{FireSetRow};Applying=1", otherSerialNumber, otherSlot, lastRow)));

        var set = Assert.Single(hero.a_dicAncientForce).Value;
        Assert.False(set.a_bApplying);
        Assert.False(set.a_bLiberate);

        // These are the tributes of the last row, which names none of the second kind.
        Assert.Equal([5, 0, 7], set.a_lResources);

        // The log mentions the two rows that do not belong to this hero.
        Assert.Equal(2, Game.LogLines.Count(line => line.Contains("is ignored")));
    }

    /// <summary>
    /// All items are worth 50 %, and every 60 tributes 0.5 %, up to 45 %. The bonus rises from 10 to 30 %.
    /// </summary>
    [Theory]
    [InlineData($"Applying=0;{AllItems}", 0, 10)] // The set is not selected.
    [InlineData($"Applying=1;{AllItems}", 50, 20)] // There are no tributes.
    [InlineData($"Applying=1;{AllItems};Resource0=1000;Resource2=2000", 75, 25)] // 50 % and 25 %
    [InlineData($"Applying=1;{AllItems};Resource1=9000", 95, 29)] // 50 % and the maximum of 45 %
    [InlineData($"Applying=1;{TwoItems};Resource0=100", 10.83f, 12.16f)] // 10 % and 0.83 %
    [InlineData("Applying=1;Resource0=996", 8.3f, 11.66f)] // There are no items.
    [InlineData("Applying=1;Liberate=1", 100, 30)] // The set is unlocked.
    public void Items_and_tributes_make_progress_with_the_selected_set_which_raises_a_bonus(
        string fields,
        float expectedProgress,
        float expectedBonus
    )
    {
        Account.LoadAncient(Rows($"{FireSetRow};{fields}"));

        // Both percentages are cut after two decimal places.
        Assert.Equal(expectedProgress, hero.GetAncientApplyingProgress(iExtraItems: 0, lExtraTribute: 0));
        Assert.Equal(expectedBonus, hero.GetAncientSoulBuffRatio());
    }

    [Fact]
    public void The_ancient_skill_needs_a_set_that_is_unlocked_and_complete()
    {
        // The hero wears the complete set, but it is not unlocked at first.
        EquipFireSet(HighestGrade);

        Account.LoadAncient(Rows($"{FireSetRow};Liberate=0"));
        Assert.False(HasAncientSkill);

        Account.LoadAncient(Rows($"{FireSetRow};Liberate=1"));
        Assert.True(HasAncientSkill);

        // Without its weapon, the set is not complete.
        hero.ReleaseGEAR(KQ_EquipPart.weapon);
        Assert.False(HasAncientSkill);
    }

    [Theory]
    [InlineData(FireSet, 5)] // The grade is too low.
    [InlineData(IceSet, HighestGrade)] // The item belongs to another set.
    public void One_item_of_a_lower_grade_or_another_set_is_enough_to_lose_the_ancient_skill(int set, int grade)
    {
        EquipFireSet(HighestGrade);

        // This weapon replaces that of the fire set.
        hero.EquipGEAR(Gear(set, $"Grade={grade}"));

        // The fire set is unlocked, so only the weapon is wrong.
        Account.LoadAncient(Rows($"{FireSetRow};Liberate=1"));

        Assert.False(HasAncientSkill);
    }

    [Fact]
    public void A_preview_of_a_set_replaces_the_gear_that_is_visible_on_the_figure()
    {
        WearSet(hero, IceSet);

        PreviewFireSet();

        // The IDs of the ten items of a set follow each other. The last three are jewellery, which is not visible.
        var visibleGear = Enumerable.Range(FireSet, 7);
        var jewellery = Enumerable.Range(IceSet + 7, 3);
        Assert.Equal([.. visibleGear, .. jewellery], hero.a_vGEARs[..10].Select(gear => gear!.a_vItemData!.a_iID));
    }

    [Fact]
    public void If_a_set_is_applied_no_other_one_can_be_previewed()
    {
        PreviewFireSet();
        int itemsBefore = hero.a_vITEMs.Count;

        // The player applies the fire set, and then wants to see the ice set. A preview would add its items.
        Account.LoadAncient(Rows($"{FireSetRow};Applying=1"));
        Charts.EquipItemForAncientforce(hero, IceSet);

        Assert.Equal(itemsBefore, hero.a_vITEMs.Count);
    }

    [Fact]
    public void Unlocked_ancient_passives_are_stored_as_bits()
    {
        // The hero has unlocked two passives.
        hero.a_eAncientPassive = KQ_AncientPassiveFlag.britrah | KQ_AncientPassiveFlag.final;

        // Most of these numbers belong to no passive.
        var unlocked = Enumerable.Range(0, 40).Where(category => hero.IsAncientPassive((KQ_InfluenceType)category));

        Assert.Equal([(int)KQ_InfluenceType.Britrah, (int)KQ_InfluenceType.Final], unlocked);
    }

    [Fact]
    public void Registered_items_are_stored_as_bits_and_unknown_bits_are_ignored()
    {
        const int weapon = 1 << 0;
        const int ring = 1 << 9;
        const int unknown = 1 << 10;
        var bits = (KQ_AncientPartFlag)(weapon | ring | unknown);

        var registeredParts = Enumerable
            .Range(0, 256)
            .Where(part => KQ_AncientForce.IsRegPart((KQ_EquipPart)part, bits));

        // The weapon is part 0, and the ring is part 9.
        Assert.Equal([0, 9], registeredParts);
    }

    private bool HasAncientSkill => hero.GetSKILL(KQ_SkillSLOT.ancient_Active) != null;

    /// <summary>
    /// The game chooses one of two variants of the set at random. The tables of this test contain only the first.
    /// </summary>
    private void PreviewFireSet()
    {
        for (int attempt = 0; attempt < 20 && hero.a_vITEMs.Count == 0; attempt++)
            Charts.EquipItemForAncientforce(hero, FireSet);
    }

    private void EquipFireSet(int grade)
    {
        Charts.AddAllSkill(hero);

        // This skill is in the slot, but it is not an ancient one.
        hero.EquipSkill(Skill(hero, 3), KQ_SkillSLOT.ancient_Active);
        WearSet(hero, FireSet, $"Grade={grade}");
    }
}
