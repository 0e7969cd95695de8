using static Orvane.Game.KQ_GearSetType;

namespace Orvane.Game.Tests;

public class CharacterRecordTests : RecordTest
{
    [Fact]
    public void Character_rows_with_an_unknown_class_or_slot_are_skipped()
    {
        Assert.True(
            Account.LoadCHARs(
                Rows("Slot Index=0;Class ID=9", "Slot Index=7;Class ID=1", "Slot Index=1;Class ID=1;Serial No=5")
            )
        );

        Assert.Equal([5], Account.Heroes.Select(character => character.a_lSerialNO));
    }

    [Fact]
    public void A_reload_keeps_the_hero_object_and_replaces_its_items()
    {
        var hero = Load(itemLevel: 1);

        Assert.Same(hero, Load(itemLevel: 7));
        Assert.Equal(7, hero.a_vITEMs.Single().a_iUpgrade);

        static KQ_CharacterDB Load(int itemLevel)
        {
            Account.LoadCHARs(Rows("Slot Index=0;Class ID=1;Serial No=5"));
            Account.LoadITEMs(Rows($"Slot Index=0;Item ID={FireSet};GUID=1;Upgrade={itemLevel}"));
            return Account.GetCharDB(0)!;
        }
    }

    [Fact]
    public void Saved_JSON_restores_a_hero_and_clamps_the_chapter_to_existing_ones()
    {
        var (first, copy) = (Hero(), Hero());
        first.FromJSON(
            Row(
                "Serial No=77;EXP=5000000000;Gear SET=2;Chapter ID=9;"
                    + "Inven MAX=70;Inven Need Odin=30;Inven Next Count=10;Ancient Passive=5"
            )
        );
        copy.FromJSON(first.ToJSON());

        Assert.Equal("v5=77 v6=1 v7=5000000000 v8=2 v9=2 v10=5", Plain(copy.ToAPI()));
        Assert.Equal((70, 30, 10), (copy.a_iInvenCountMAX, copy.a_iInvenNeedOdin, copy.a_iInvenNextCount));

        copy.FromJSON(Row("EXP=many"));
        Assert.Equal("v5=77 v6=1 v7=5000000000 v8=2 v9=2 v10=0", Plain(copy.ToAPI()));
        Assert.Null(new KQ_CharacterDB().ToJSON());
    }

    [Fact]
    public void A_hero_levels_up_when_the_required_experience_is_reached_exactly()
    {
        var hero = Hero(88);

        Assert.Equal((0, 13, 0), (hero.CanLevelup(11.9f), hero.CanLevelup(12.7f), hero.CanLevelup(-5)));
        Assert.False(hero.AddCharEXP(11));
        Assert.True(hero.AddCharEXP(1));
        Assert.Equal(2, hero.a_iLevel);
        Assert.Equal(0, hero.a_lLevelEXP);
        Assert.Equal(200, hero.a_lMaxEXP);
        Assert.Equal(200, hero.GetSTAT(KQ_StatType.AP));

        hero.a_iRevCoreLevel = 40;
        hero.UpdateSTATs();
        Assert.Equal((2, 4000), (hero.a_iLevel, hero.GetSTAT(KQ_StatType.AP)));
    }

    [Fact]
    public void The_experience_bar_stays_full_at_the_max_level()
    {
        var hero = Hero(1_000_000_000);

        Assert.Equal((KQ_LevelData.LevelOf(long.MaxValue), hero.a_lMaxEXP), (hero.a_iLevel, hero.a_lLevelEXP));
        Assert.True(hero.a_lMaxEXP > 0);
    }

    [Fact]
    public void Gear_only_counts_in_the_set_where_it_is_equipped()
    {
        var (hero, ring) = (Hero(), Gear(FireSet + 9));
        hero.EquipGEAR(ring, set_2);
        hero.EquipGEAR(ring, none);

        Assert.Equal([29], hero.a_vGEARs.Index().Where(slot => slot.Item != null).Select(slot => slot.Index));
        Assert.Equal(
            (100, 200, 0),
            (
                hero.GetSTAT(KQ_StatType.AP),
                hero.GetTotalSTAT(KQ_StatType.AP, set_2),
                hero.GetTotalSTAT(KQ_StatType.AP, none)
            )
        );
        Assert.Equal(0, hero.GetSTAT(KQ_StatType.Count));
        Assert.Equal(KQ_EquipType.anotherslot, ring.IsEquipped(hero));
        hero.EquipGearAll(ring);
        Assert.Equal(KQ_EquipType.currentslot, ring.IsEquipped(hero));
    }

    [Fact]
    public void Default_gear_is_visible_but_gives_no_stats()
    {
        var hero = Hero();

        Assert.Equal(602, hero.GetGearItem(KQ_MeshPart.helmet, set_1)?.a_vItemData?.a_iID);
        Assert.Null(hero.GetGearItem(KQ_EquipPart.helmet, set_1));
        Assert.Equal(0, hero.GetItemSTAT(KQ_StatType.AP));
    }

    [Fact]
    public void Starting_gear_is_equipped_graded_by_slot_and_counts_at_once()
    {
        var hero = Hero();
        Charts.EquipStartPartsItem(hero);

        Assert.Equal([KQ_ItemGradeType.normal, KQ_ItemGradeType.hero], hero.a_vITEMs.Select(item => item.a_eGrade));
        Assert.Equal(100 + 250, hero.GetItemSTAT(KQ_StatType.AP));
        Assert.Equal((true, false, true), (hero.IsFullInventory(), hero.IsFullInventory(0), hero.IsFullInventory(1)));
    }

    [Fact]
    public void A_copied_bot_shares_its_equipment_but_not_its_account()
    {
        var bot = new KQ_BOT(
            [Gear(FireSet), null],
            null,
            null,
            [new(FireSet, true)],
            100,
            set_1,
            KQ_ClassType.burster,
            "Ayla",
            Vector3.One,
            Vector3.UnitY,
            KQ_RelationType.enemy,
            3,
            "Wolves",
            4
        )
        {
            a_lAccNo = 9,
        };
        var copy = new KQ_BOT(bot);
        var record = KQ_CharacterDB.CreateDB(
            copy.a_vBotITEMs,
            copy.a_vBOTSKILLs,
            copy.a_vBOTCOSTUMEs,
            copy.a_vANCIENTs,
            copy.a_lBotExp,
            (byte)copy.a_eBotClassType,
            copy.a_eGearSet
        );

        Assert.Equal(0, copy.a_lAccNo);
        Assert.Equal(Vector3.One, copy.a_vPosition);
        Assert.Equal(Vector3.UnitY, copy.a_vRotation);
        Assert.Equal("Ayla", copy.a_strBotNickName);
        Assert.Same(bot.a_vBotITEMs![0], record.GetGearItem(KQ_EquipPart.weapon, set_1));
        Assert.Equal((300, FireSet), (record.GetSTAT(KQ_StatType.AP), record.a_vAncientForce?.a_iSetGroupID));
    }

    [Fact]
    public void Monster_gold_is_reported_to_the_current_screen_if_there_is_one()
    {
        var monster = new KQ_UnitBaseDB();
        monster.EventGold(5);
        var screen = new SceneObject("stage").Add<RewardScreen>();

        monster.EventGold(7.9f);

        Assert.Equal([(monster, 7)], screen.Heard);
    }

    private sealed class RewardScreen : KQ_UIBase
    {
        public List<(KQ_UnitBaseDB, long)> Heard { get; } = [];

        public override void OnEventGold(KQ_UnitBaseDB vUnitDB, long lAmount) => Heard.Add((vUnitDB, lAmount));
    }
}
