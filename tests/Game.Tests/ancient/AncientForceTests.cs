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
    private const string NoItems = "RegPart=0";

    private const string NoTributes = "Resource0=0";

    private const int HighestGrade = 7;

    private readonly KQ_CharacterDB hero;

    public AncientForceTests() => hero = CreateOwnHero();

    [Fact]
    public void If_the_service_sends_two_rows_of_an_ancient_set_the_last_one_counts()
    {
        // Applying says whether the set is selected. The resources are the tributes that the player has offered.
        const string firstRow = $"{FireSetRow};Applying=1";
        const string lastRow = $"{FireSetRow};Applying=0;Resource0=5;Resource2=7";
        Assert.True(Account.LoadAncient(Rows(firstRow, lastRow)));

        var set = Assert.Single(hero.a_dicAncientForce).Value;
        Assert.False(set.a_bApplying);
        Assert.Equal([5, 0, 7], set.a_lResources);
    }

    /// <summary>The service sends numbers instead of yes and no. Only 1 means yes.</summary>
    [Fact]
    public void An_ancient_set_is_selected_or_unlocked_only_if_the_service_sends_a_1()
    {
        Account.LoadAncient(Rows($"{FireSetRow};Applying=2;Liberate=2"));

        var set = hero.a_dicAncientForce[FireSet];
        Assert.False(set.a_bApplying);
        Assert.False(set.a_bLiberate);
    }

    [Fact]
    public void Ancient_sets_of_other_heroes_are_ignored_and_logged()
    {
        // The account has one hero, who is in slot 0 and has the number 77.
        string otherHero = $"Slot Index=0;Serial No=78;SetGroupID={IceSet}";
        string emptySlot = $"Slot Index=2;SetGroupID={IceSet}";
        Account.LoadAncient(Rows(FireSetRow, otherHero, emptySlot));

        Assert.Equal([FireSet], hero.a_dicAncientForce.Keys);
        Assert.Equal(2, Game.LogLines.Count(line => line.Contains("is ignored")));
    }

    /// <summary>Each of the ten items is worth 5 %. Every 120 tributes are worth 1 %, up to 45 %.</summary>
    [Theory]
    [InlineData(AllItems, NoTributes, 50)]
    [InlineData(AllItems, "Resource0=1000;Resource2=2000", 50 + 25)] // 3000 / 120 = 25
    [InlineData(AllItems, "Resource1=9000", 50 + 45)] // 9000 / 120 = 75, which is more than 45.
    [InlineData(TwoItems, "Resource0=100", 10 + 0.83f)] // 100 / 120 = 0.8333… is cut after two decimal places.
    [InlineData(NoItems, "Resource0=996", 8.3f)] // 996 / 120 = 8.3 must not become 8.29 by a rounding error.
    public void Registered_items_and_offered_tributes_make_progress_with_the_selected_set(
        string items,
        string tributes,
        float expectedPercent
    )
    {
        Account.LoadAncient(Rows($"{FireSetRow};Applying=1;{items};{tributes}"));

        Assert.Equal(expectedPercent, hero.GetAncientApplyingProgress(iExtraItems: 0, lExtraTribute: 0));
    }

    /// <summary>The set gives a bonus on gold and experience: 10 %, and a fifth of the progress.</summary>
    [Theory]
    [InlineData(0, 10)]
    [InlineData(50, 10 + 10)]
    [InlineData(75, 10 + 15)]
    [InlineData(95, 10 + 19)]
    [InlineData(10.83f, 10 + 2.16f)] // The result is cut after two decimal places.
    [InlineData(8.3f, 10 + 1.66f)]
    public void Progress_with_the_selected_set_raises_a_bonus(float progress, float expectedBonus)
    {
        MakeProgress(percent: progress);

        Assert.Equal(expectedBonus, hero.GetAncientSoulBuffRatio());
    }

    [Fact]
    public void An_unlocked_set_counts_as_complete_and_gives_the_highest_bonus()
    {
        Account.LoadAncient(Rows($"{FireSetRow};Applying=1;Liberate=1"));

        Assert.Equal(100, hero.GetAncientApplyingProgress(iExtraItems: 0, lExtraTribute: 0));

        // The bonus is 10 %, and a fifth of the progress.
        Assert.Equal(10 + 20, hero.GetAncientSoulBuffRatio());
    }

    [Fact]
    public void Items_of_a_set_that_is_not_selected_make_no_progress()
    {
        Account.LoadAncient(Rows($"{FireSetRow};Applying=0;{AllItems}"));

        Assert.Equal(0, hero.GetAncientApplyingProgress(iExtraItems: 0, lExtraTribute: 0));

        // Progress would raise the bonus, which is 10 % without any.
        Assert.Equal(10, hero.GetAncientSoulBuffRatio());
    }

    [Fact]
    public void The_ancient_skill_needs_a_set_that_is_unlocked_and_complete()
    {
        // The hero wears the complete set in the grade that the skill needs, but it is not unlocked at first.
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
        hero.EquipGEAR(CreateGear(set, $"Grade={grade}"));

        // The fire set is unlocked, so only the weapon is wrong.
        Account.LoadAncient(Rows($"{FireSetRow};Liberate=1"));

        Assert.False(HasAncientSkill);
    }

    /// <summary>The player can see a set on the figure of the hero before they select it.</summary>
    [Fact]
    public void A_preview_of_a_set_replaces_the_gear_that_is_visible_on_the_figure()
    {
        EquipSet(hero, IceSet);

        PreviewFireSet();

        // Only jewellery is not visible, so the hero keeps that of the ice set.
        KQ_EquipPart[] jewellery = [KQ_EquipPart.amulet, KQ_EquipPart.earring, KQ_EquipPart.ring];
        for (var part = KQ_EquipPart.weapon; part < KQ_EquipPart.count; part++)
        {
            int expectedSet = jewellery.Contains(part) ? IceSet : FireSet;

            // The ID of an item is that of its set plus the number of its part.
            Assert.Equal(expectedSet + (int)part, hero.GetGearItem(part)!.a_vItemData!.a_iID);
        }
    }

    /// <summary>
    /// While players create a hero, a preview shows the hero with the items of a set. That replaces all other items.
    /// Later, the player selects a set for the hero, who must then keep their items.
    /// </summary>
    [Fact]
    public void If_a_set_is_selected_no_other_one_can_be_previewed()
    {
        // This is the shortest way to give the hero items.
        PreviewFireSet();
        var itemsBefore = hero.a_vITEMs.ToList();

        // Select the fire set.
        Account.LoadAncient(Rows($"{FireSetRow};Applying=1"));

        // Without a selected set, this would be a preview of the ice set.
        Charts.EquipItemForAncientforce(hero, IceSet);

        Assert.NotEmpty(itemsBefore);
        Assert.Equal(itemsBefore, hero.a_vITEMs);
    }

    [Fact]
    public void A_hero_has_only_the_ancient_passives_that_are_unlocked()
    {
        hero.a_eAncientPassive = KQ_AncientPassiveFlag.britrah | KQ_AncientPassiveFlag.final;

        // The enum has two names for the final passive, which counts once.
        var unlocked = Enum.GetValues<KQ_InfluenceType>().Distinct().Where(hero.IsAncientPassive);

        Assert.Equal([KQ_InfluenceType.Britrah, KQ_InfluenceType.Final], unlocked);
    }

    /// <summary>
    /// Each passive is a bit. Without a check, the number 33 would count as the passive 1, because C# cannot shift
    /// by 32 bits.
    /// </summary>
    [Fact]
    public void A_number_that_stands_for_no_ancient_passive_is_never_unlocked()
    {
        const int allBits = byte.MaxValue;
        hero.a_eAncientPassive = (KQ_AncientPassiveFlag)allBits;

        for (var unknown = KQ_InfluenceType.Final + 1; (int)unknown < 40; unknown++)
            Assert.False(hero.IsAncientPassive(unknown));
    }

    /// <summary>The registered items of a set are stored as bits, one for each of the ten parts.</summary>
    [Fact]
    public void Only_the_parts_whose_bits_are_set_are_registered()
    {
        const KQ_AncientPartFlag unknownBit = (KQ_AncientPartFlag)(1 << 10);
        const KQ_AncientPartFlag bits = KQ_AncientPartFlag.weapon | KQ_AncientPartFlag.ring | unknownBit;

        // Check all values that a part can have, also those without a meaning.
        var registeredParts = Enumerable
            .Range(byte.MinValue, byte.MaxValue + 1)
            .Select(number => (KQ_EquipPart)number)
            .Where(part => KQ_AncientForce.IsRegPart(part, bits));

        Assert.Equal([KQ_EquipPart.weapon, KQ_EquipPart.ring], registeredParts);
    }

    private bool HasAncientSkill => hero.GetSKILL(KQ_SkillSLOT.ancient_Active) != null;

    /// <summary>Registers all items if the progress needs them, and offers tributes for the rest.</summary>
    private static void MakeProgress(float percent)
    {
        bool needsItems = percent > 45;
        float percentOfTributes = needsItems ? percent - 50 : percent;
        double tributes = Math.Round(percentOfTributes * 120);
        string items = needsItems ? AllItems : NoItems;
        Account.LoadAncient(Rows($"{FireSetRow};Applying=1;{items};Resource0={tributes}"));
    }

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
        hero.EquipSkill(GetSkill(hero, 3), KQ_SkillSLOT.ancient_Active);
        EquipSet(hero, FireSet, $"Grade={grade}");
    }
}
