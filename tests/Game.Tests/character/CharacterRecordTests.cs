using static Orvane.Game.KQ_GearSetType;
using static Orvane.Game.KQ_StatType;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests a hero's record: experience, level, stats and gear. <see cref="RecordTest"/> explains how high the stats are.
/// </summary>
public class CharacterRecordTests : RecordTest
{
    // What each basic stat of a new hero is, and what each item of the fire set adds to attack.
    private const int HeroStat = 100;
    private const int FireItemStat = 100;
    private const int IceItemStat = 250;

    private const int ExperienceForLevel2 = 100;

    [Fact]
    public void Heroes_of_an_unknown_class_or_slot_are_skipped()
    {
        string unknownClass = "Slot Index=0;Class ID=9";
        string unknownSlot = "Slot Index=7;Class ID=1";
        string valid = "Slot Index=1;Class ID=1;Serial No=5";

        Assert.True(Account.LoadCHARs(Rows(unknownClass, unknownSlot, valid)));

        Assert.Equal([5], Account.Heroes.Select(hero => hero.a_lSerialNO));
    }

    /// <summary>An open stage keeps using the object of the hero.</summary>
    [Fact]
    public void When_the_account_is_loaded_again_a_hero_stays_the_same_object_and_gets_new_items()
    {
        var heroBefore = Load(itemLevel: 1);
        var heroAfter = Load(itemLevel: 7);

        Assert.Same(heroBefore, heroAfter);
        Assert.Equal(7, Assert.Single(heroAfter.a_vITEMs).a_iUpgrade);

        static KQ_CharacterDB Load(int itemLevel)
        {
            Account.LoadCHARs(Rows("Slot Index=0;Class ID=1;Serial No=5"));
            Account.LoadITEMs(Rows($"Slot Index=0;Item ID={FireSet};GUID=1;Upgrade={itemLevel}"));
            return Account.GetCharDB(0)!;
        }
    }

    [Fact]
    public void A_hero_can_be_restored_from_their_saved_row()
    {
        var hero = CreateHero();
        hero.FromJSON(Row("Serial No=77;EXP=5000000000;Gear SET=2;Chapter ID=2;Ancient Passive=5"));

        var copy = CreateHero();
        copy.FromJSON(hero.ToJSON());

        Assert.Equal(77, copy.a_lSerialNO);
        Assert.Equal(5_000_000_000, copy.a_lEXP);
        Assert.Equal(set_2, copy.a_eGearSetID);
        Assert.Equal(2, copy.a_iChapterID);
        Assert.Equal(5, (int)copy.a_eAncientPassive);
    }

    [Fact]
    public void The_size_of_the_bag_and_the_price_of_more_places_are_restored_from_the_saved_row()
    {
        // The bag has 70 places. The next 10 places cost 30 odin.
        var hero = CreateHero();
        hero.FromJSON(Row("Inven MAX=70;Inven Next Count=10;Inven Need Odin=30"));

        var copy = CreateHero();
        copy.FromJSON(hero.ToJSON());

        Assert.Equal(70, copy.a_iInvenCountMAX);
        Assert.Equal(10, copy.a_iInvenNextCount);
        Assert.Equal(30, copy.a_iInvenNeedOdin);
    }

    /// <summary>For the service, the columns of a hero have numbers instead of names.</summary>
    [Fact]
    public void The_service_gets_a_hero_as_a_row_with_numbered_columns()
    {
        var hero = CreateHero();
        hero.FromJSON(Row("Serial No=77;EXP=5000000000;Gear SET=1;Chapter ID=2;Ancient Passive=5"));

        const string serialNumber = "v5=77";
        const string classOfHero = "v6=1"; // The heroes of these tests are bursters, which is class 1.
        const string experience = "v7=5000000000";
        const string gearSet = "v8=1";
        const string chapter = "v9=2";
        const string ancientPassives = "v10=5";
        Assert.Equal(
            $"{serialNumber} {classOfHero} {experience} {gearSet} {chapter} {ancientPassives}",
            FieldsOf(hero.ToAPI())
        );
    }

    [Fact]
    public void A_chapter_that_does_not_exist_becomes_the_last_one()
    {
        var hero = CreateHero();

        hero.FromJSON(Row("Chapter ID=9"));

        // These tables have two chapters.
        Assert.Equal(2, hero.a_iChapterID);
    }

    [Fact]
    public void A_hero_keeps_their_experience_if_the_saved_value_is_no_number()
    {
        var hero = CreateHero(experience: 50);

        hero.FromJSON(Row("EXP=many"));

        Assert.Equal(50, hero.a_lEXP);
    }

    /// <summary>A new record has no class until it is loaded.</summary>
    [Fact]
    public void A_hero_without_a_class_cannot_be_saved() => Assert.Null(new KQ_CharacterDB().ToJSON());

    [Fact]
    public void A_hero_levels_up_when_the_required_experience_is_reached_exactly()
    {
        var hero = CreateHero(experience: ExperienceForLevel2 - 12);

        Assert.False(hero.AddCharEXP(11));
        Assert.Equal(1, hero.a_iLevel);

        Assert.True(hero.AddCharEXP(1));
        Assert.Equal(2, hero.a_iLevel);
    }

    [Fact]
    public void A_hero_of_level_2_has_twice_the_attack_of_a_new_one()
    {
        var hero = CreateHero();
        Assert.Equal(HeroStat, hero.GetSTAT(AP));

        hero.AddCharEXP(ExperienceForLevel2);
        Assert.Equal(2 * HeroStat, hero.GetSTAT(AP));
    }

    [Fact]
    public void The_experience_bar_is_empty_again_after_a_level_up()
    {
        var hero = CreateHero();

        hero.AddCharEXP(ExperienceForLevel2);

        Assert.Equal(0, hero.a_lLevelEXP);

        // In these tables, the hero needs another 200 experience for level 3.
        Assert.Equal(200, hero.a_lMaxEXP);
    }

    /// <summary>
    /// In a room, a fight asks before each gain of experience whether it is enough for a new level. If it is, the room
    /// server gets the next higher whole number.
    /// </summary>
    [Fact]
    public void CanLevelup_returns_the_experience_only_if_it_is_enough_for_the_next_level()
    {
        const int missing = 12;
        var hero = CreateHero(experience: ExperienceForLevel2 - missing);

        // Neither a loss nor a gain of 11.9 is enough, so the result is 0.
        Assert.Equal(0, hero.CanLevelup(-5));
        Assert.Equal(0, hero.CanLevelup(missing - 0.1f));

        // This is enough. The next whole number after 12.7 is 13.
        Assert.Equal(missing + 1, hero.CanLevelup(missing + 0.7f));
    }

    [Fact]
    public void A_stage_can_give_the_hero_the_stats_of_a_fixed_level()
    {
        var hero = CreateHero();

        // Modes in which all heroes are equally strong set this level.
        const int FixedLevel = 40;
        hero.a_iRevCoreLevel = FixedLevel;
        hero.UpdateSTATs();

        // In these tables, a hero of level 40 has 40 times the attack of a new one.
        Assert.Equal(FixedLevel * HeroStat, hero.GetSTAT(AP));

        // The level itself stays the same.
        Assert.Equal(1, hero.a_iLevel);
    }

    [Fact]
    public void The_experience_bar_stays_full_at_the_max_level()
    {
        // This is much more than the last level needs.
        var hero = CreateHero(experience: 1_000_000_000);

        // The hero has the highest level of the table.
        Assert.Equal(KQ_LevelData.LevelOf(long.MaxValue), hero.a_iLevel);
        Assert.True(hero.a_lMaxEXP > 0);
        Assert.Equal(hero.a_lMaxEXP, hero.a_lLevelEXP);
    }

    /// <summary>A hero can switch between three gear sets.</summary>
    [Fact]
    public void An_item_counts_only_in_the_gear_set_in_which_it_is_equipped()
    {
        const KQ_GearSetType currentSet = set_0;
        const KQ_GearSetType otherSet = set_2;
        var hero = CreateHero();

        hero.EquipGEAR(CreateGear(FireSet), otherSet);

        Assert.Equal(HeroStat, hero.GetTotalSTAT(AP, currentSet));
        Assert.Equal(HeroStat, hero.GetSTAT(AP));
        Assert.Equal(HeroStat + FireItemStat, hero.GetTotalSTAT(AP, otherSet));
    }

    [Fact]
    public void An_item_knows_whether_it_is_equipped_in_the_current_gear_set()
    {
        const KQ_GearSetType otherSet = set_2;
        var hero = CreateHero();
        var ring = CreateGear(FireSet + (int)KQ_EquipPart.ring);

        hero.EquipGEAR(ring, otherSet);
        Assert.Equal(KQ_EquipType.anotherslot, ring.IsEquipped(hero));

        // Now the ring is equipped in all gear sets.
        hero.EquipGearAll(ring);
        Assert.Equal(KQ_EquipType.currentslot, ring.IsEquipped(hero));
    }

    [Fact]
    public void An_item_cannot_be_equipped_in_a_gear_set_that_does_not_exist()
    {
        var hero = CreateHero();

        hero.EquipGEAR(CreateGear(FireSet), none);

        Assert.All(hero.a_vGEARs, Assert.Null);

        // Without a gear set there is no total, so not even the hero's own attack counts.
        Assert.Equal(0, hero.GetTotalSTAT(AP, none));
    }

    /// <summary>The value Count only marks the end of the list of stats.</summary>
    [Fact]
    public void A_stat_that_does_not_exist_is_0() => Assert.Equal(0, CreateHero().GetSTAT(Count));

    [Fact]
    public void Default_gear_is_visible_but_gives_no_stats()
    {
        // The class has this helmet as its default.
        const int DefaultHelmet = IceSet + (int)KQ_EquipPart.helmet;
        var hero = CreateHero();

        // The figure wears the helmet, but the hero does not own it.
        Assert.Equal(DefaultHelmet, hero.GetGearItem(KQ_MeshPart.helmet, set_1)?.a_vItemData?.a_iID);
        Assert.Null(hero.GetGearItem(KQ_EquipPart.helmet, set_1));
        Assert.Equal(0, hero.GetItemSTAT(AP));
    }

    [Fact]
    public void Starting_gear_has_the_grades_that_the_class_defines()
    {
        var hero = CreateHero();

        // The table of the class has a weapon of the lowest grade and an armor of the hero grade.
        Charts.EquipStartPartsItem(hero);

        Assert.Equal([KQ_ItemGradeType.normal, KQ_ItemGradeType.hero], hero.a_vITEMs.Select(item => item.a_eGrade));
    }

    [Fact]
    public void Starting_gear_adds_to_the_attack_at_once()
    {
        var hero = CreateHero();

        // This equips a fire weapon and an ice armor.
        Charts.EquipStartPartsItem(hero);

        Assert.Equal(FireItemStat + IceItemStat, hero.GetItemSTAT(AP));
    }

    [Fact]
    public void A_bag_is_full_if_it_has_no_room_for_the_new_items()
    {
        // In these tables, a new hero has room for two items, and both places are taken by the starting gear.
        var hero = CreateHero();
        Charts.EquipStartPartsItem(hero);

        Assert.False(hero.IsFullInventory(iCount: 0));
        Assert.True(hero.IsFullInventory(iCount: 1));

        // Without a number, the question is about one item.
        Assert.True(hero.IsFullInventory());
    }

    [Fact]
    public void A_copied_bot_has_the_same_name_equipment_and_place_but_no_account()
    {
        var bot = CreateBot(name: "Ayla", position: Vector3.One, rotation: Vector3.UnitY);
        bot.a_lAccNo = 9;

        var copy = new KQ_BOT(bot);

        Assert.Equal("Ayla", copy.a_strBotNickName);
        Assert.Equal(Vector3.One, copy.a_vPosition);
        Assert.Equal(Vector3.UnitY, copy.a_vRotation);
        Assert.Same(bot.a_vBotITEMs![0], copy.a_vBotITEMs![0]);

        // Only the number of the account is not copied.
        Assert.Equal(0, copy.a_lAccNo);
    }

    [Fact]
    public void The_record_of_a_bot_has_the_bots_items_level_and_ancient_set()
    {
        // The bot has level 2, a fire weapon and the ancient force of the fire set.
        var bot = CreateBot();

        var record = CreateRecord(bot);

        Assert.Same(bot.a_vBotITEMs![0], record.GetGearItem(KQ_EquipPart.weapon, set_1));
        Assert.Equal(FireSet, record.a_vAncientForce?.a_iSetGroupID);

        // At level 2, the hero's own attack is twice as high as at level 1.
        Assert.Equal(2 * HeroStat + FireItemStat, record.GetSTAT(AP));
    }

    /// <summary>During some events, monsters give additional gold.</summary>
    [Fact]
    public void The_current_screen_shows_the_gold_of_an_event_without_fractions()
    {
        var monster = new KQ_UnitBaseDB();
        var screen = new SceneObject("stage").Add<ScreenWithGold>();

        monster.EventGold(7.9f);

        Assert.Same(monster, screen.Monster);
        Assert.Equal([7], screen.Amounts);
    }

    [Fact]
    public void The_gold_of_an_event_causes_no_error_if_there_is_no_screen_to_show_it()
    {
        var monster = new KQ_UnitBaseDB();

        var error = Record.Exception(() => monster.EventGold(5));

        Assert.Null(error);
    }

    /// <summary>Creates a burster of level 2 with a fire weapon and the ancient force of the fire set.</summary>
    private static KQ_BOT CreateBot(string name = "Bot", Vector3 position = default, Vector3 rotation = default) =>
        new(
            vBotITEMs: [CreateGear(FireSet), null],
            vBOTSKILLs: null,
            vBOTCOSTUMEs: null,
            vANCIENTs: [new(FireSet, bApplying: true)],
            lBotExp: ExperienceForLevel2,
            eGearSet: set_1,
            eBotClassType: KQ_ClassType.burster,
            strBotNickName: name,
            vPosition: position,
            vRotation: rotation,
            eRelationType: KQ_RelationType.enemy,
            fRange: 3,
            strGuildName: "Wolves",
            iGuildSymbolID: 4
        );

    private static KQ_CharacterDB CreateRecord(KQ_BOT bot) =>
        KQ_CharacterDB.CreateDB(
            bot.a_vBotITEMs,
            bot.a_vBOTSKILLs,
            bot.a_vBOTCOSTUMEs,
            bot.a_vANCIENTs,
            bot.a_lBotExp,
            (byte)bot.a_eBotClassType,
            bot.a_eGearSet
        );

    private sealed class ScreenWithGold : KQ_UIBase
    {
        public KQ_UnitBaseDB? Monster { get; private set; }

        public List<long> Amounts { get; } = [];

        public override void OnEventGold(KQ_UnitBaseDB vUnitDB, long lAmount)
        {
            Monster = vUnitDB;
            Amounts.Add(lAmount);
        }
    }
}
