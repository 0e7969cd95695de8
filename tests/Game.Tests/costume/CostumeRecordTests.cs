using static Orvane.Game.KQ_GearSetType;
using static Orvane.Game.KQ_StatType;

namespace Orvane.Game.Tests;

public class CostumeRecordTests : RecordTest
{
    [Fact]
    public void Costume_rows_number_equipped_flags_from_zero_and_other_columns_from_one()
    {
        Fill(KQ_ChartType.CostumePrice, "iID,iPrice\n202,44");

        var costume = Costume(
            1,
            "Grade=2;Upgrade=2;Element=4;Gear SET2=1;Selected2=1;Selected3=2;StatID1=3;StatID2=-5;StatID3=38;PartID1=9"
        );

        Assert.Equal([false, false, true], costume.a_bGearSet);
        Assert.Equal([false, true, false], costume.m_bSelected);
        Assert.Equal([HP, (KQ_StatType)(-5), pveDP], costume.a_vUseSTATs);
        Assert.Equal(
            (KQ_ElementType.Dark, KQ_ElementType.None),
            (costume.GetElementType(KQ_EquipPart.ring), costume.GetElementType(KQ_EquipPart.weapon))
        );
        Assert.Equal(15, costume.GetCoreLevel());
        Assert.Equal(93, costume.GetSTAT(HP));
        Assert.Equal(0, costume.GetSTAT(AP));
        Assert.Equal(44, costume.a_Price);
        Assert.Equal(200, costume.GetMaxCoreStat(AP));
    }

    [Fact]
    public void Selected_costumes_add_capped_stats_and_equipped_costumes_hide_body_parts()
    {
        KQ_CostumeItem Wings(int serial, string flags) =>
            Costume(2, $"GUID={serial};Upgrade=1;StatID1=1;StatID2=1;StatID3=-1;{flags}");
        var body = Costume(1, "GUID=4;Gear SET1=1");

        var hero = KQ_CharacterDB.CreateDB(
            null,
            null,
            [Wings(1, "Selected2=1"), Wings(2, "Selected2=1"), Wings(3, "Selected1=1;Selected2=1"), body],
            null,
            0,
            1,
            set_1
        );

        Assert.Equal(
            [
                [3],
                [1, 2],
                [],
            ],
            hero.a_dicSelectCOSTUMEs.Select(selected => selected.Keys.ToArray())
        );
        Assert.Equal((100 + 4 * 25, 0), (hero.GetSTAT(AP), hero.GetCostumeSTAT(AP, set_0)));
        Assert.Equal(
            (true, false),
            (hero.CheckHideMesh(KQ_MeshPart.helmet), hero.CheckHideMesh(KQ_MeshPart.helmet, set_0))
        );
        Assert.Equal((KQ_EquipType.currentslot, false), (body.IsEquip(hero), hero.canEquipCostume(body)));
        hero.a_eGearSetID = set_2;
        Assert.Equal((KQ_EquipType.anotherslot, true), (body.IsEquip(hero), hero.canEquipCostume(body)));
    }

    [Fact]
    public void Costume_records_from_other_clients_apply_even_with_short_lists()
    {
        var (hero, costume) = (Hero(), Costume(2, "Upgrade=1"));

        costume.CreateCostume(
            new CC_COSTUME
            {
                m_iUpgrade = 5,
                m_btElementType = 3,
                m_iSTATs = [1, 9999],
                m_iPARTs = [2],
                useSTAT = true,
                usePART = true,
                isEquip = true,
            },
            hero
        );
        hero.UpdateSTATs();

        Assert.Same(costume, hero.GetCostumeItem(KQ_CostumePart.wing));
        Assert.Equal((100, 150), (hero.GetSTAT(AP), hero.GetSTAT(DP)));
        Assert.Equal(
            (KQ_ElementType.Poison, KQ_ElementType.Fire),
            (Gear(502).GetElementType(true, hero), Gear(500).GetElementType(true, hero))
        );
    }
}
