using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Scenarios;

public sealed class SmithyMissionScenarios : SmithyVisit
{
    private const int Armour = 2110101;
    private const int MaterialsUsed = 2041;
    private const int MixedOrAdvanced = 2051;
    private const int WeaponGrown = 20104;

    public SmithyMissionScenarios() => Scenario.Meets = Meets.Achievements;

    [Fact]
    public void Levelling_up_counts_the_materials_and_only_weapons_complete_the_weapon_mission()
    {
        Begin([new(rare, 8, Id: Armour), new(normal, Id: Armour), new(normal, Id: Armour), new(rare, 8), new(normal)]);
        var before = Mission(Mission(WeaponGrown).a_vMissionData.a_iLinkMission);
        (before.a_bComplete, before.a_bRewarded) = (true, true);
        Player.Tap("armorTab");
        Player.SettleInInventory();
        Grow(0, 1, 2);
        Assert.Equal((2, false), (Mission(MaterialsUsed).a_iProgressValue, Mission(WeaponGrown).a_bComplete));

        Player.Tap("weaponTab");
        Player.SettleInInventory();
        Grow(3, 4);
        Assert.Equal((3, true), (Mission(MaterialsUsed).a_iProgressValue, Mission(WeaponGrown).a_bComplete));

        void Grow(int target, params int[] materials)
        {
            Open("grow", target);
            Array.ForEach(materials, material => Player.TapItem(Item(material)));
            Screen.StartGrowth();
            AwaitResult("Levelled up");
            CloseResult();
            Player.Tap("leave");
            Player.SettleInInventory();
        }
    }

    [Fact]
    public void Cleaning_up_counts_the_materials()
    {
        Begin([new(normal, 5), new(normal), new(normal)]);
        int before = CountItems();
        Player.Tap("organize");
        Player.Step(20);
        Player.Tap(Player.Widget("grades").Find<KQ_OrganizeObjectItemCtrl>()!.Owner);
        Player.Tap("startOrganize");
        Answer("Clean-up complete.");
        Player.Run(Player.Account.DoAPI_MISSIONS_UPDATE(null));
        Assert.Equal(before - CountItems(), Mission(MaterialsUsed).a_iProgressValue);

        int CountItems() => Player.Account.GetCharacterDB()!.a_vITEMs.Count;
    }

    [Fact]
    public void Great_smithy_results_count_for_missions_and_are_announced_in_chat()
    {
        Begin(
            [
                new(ancient, 20),
                new(ancient, 20),
                new(ancient, 20),
                new(legend, 19),
                new(legend, 20, 20),
                new(imperishability, 1, 9),
            ],
            (_, ledger) =>
                Array.ForEach([KQ_ResourceType.ticket_P, KQ_ResourceType.fire_halcon], type => ledger.Pay(type, 500))
        );
        Player
            .GoTo(KQ_Constant.m_strSceneTown)
            .WaitFor(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.CanUSE(GROUP_TYPE.CHAT_CHANNEL));
        Player.GoTo("ui_scene_inventory").SettleInInventory();
        Work("mix", 0, 1, "startMix", "Combined", "combined gear into");
        Assert.Equal(1, Mission(MixedOrAdvanced).a_iProgressValue);
        Work("advance", 2, null, "startAdvance", "Upgraded", "has upgraded");
        Assert.True(Mission(MixedOrAdvanced).a_bComplete);
        Work("grow", 3, 4, "startGrowth", "Levelled up", "to level 20!");

        Open("reinforce", 5);
        while (Item(5).a_iReinforce == 9)
        {
            Assert.False(Told("has reinforced"));
            Screen.ReinforcePanel!.OnItemReinforceStartBtnClick((int)KQ_ReinforceCostType.premium);
            Player.WaitFor(() => Screen.a_vDirectValueCtrl.Exists());
            Player.WaitFor(() => Player.CanTap("reinforcePremium"));
        }

        Player.WaitFor(() => Told("to +10!"));
        Player.Tap("rates");
        Player.WaitForText("+13");
        Player.Picture("rates_ahead");

        static bool Told(string words) =>
            KQ_ChattingMGR.a_inst.a_vChatLog.Exists(line => line.a_strMSG.Contains(words));

        void Work(string mode, int target, int? material, string start, string result, string feat)
        {
            Open(mode, target);
            if (material != null)
                Player.TapItem(Item(material.Value));
            Player.Tap(start);
            if (mode == "grow")
                Answer("Level up this item?");
            AwaitResult(result);
            Player.WaitFor(() => Told(feat), what: feat);
            CloseResult();
        }
    }

    private KQ_MissionBase Mission(int id) =>
        Enum.GetValues<KQ_MissionType>()
            .SelectMany(Player.Missions.GetMissionBase)
            .First(mission => mission.a_vMissionData.a_iID == id);
}
