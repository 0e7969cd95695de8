using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Scenarios;

/// <summary>
/// Checks that work in the smithy counts for missions, and that great results are announced in the chat.
/// </summary>
public sealed class SmithyMissionScenarios : SmithyVisit
{
    private const int Armour = 2110101;

    // Ids of missions.
    private const int UseMaterials = 2041;
    private const int CombineAndUpgrade = 2051;
    private const int LevelUpWeapon = 20104;

    public SmithyMissionScenarios() => Scenario.Meets = Meets.Achievements;

    [Fact]
    public void Levelling_up_counts_the_materials_and_only_weapons_complete_the_weapon_mission()
    {
        var armour = new BagItem(rare, Level: 8, Id: Armour);
        var armourMaterial = new BagItem(normal, Id: Armour);
        var otherArmourMaterial = new BagItem(normal, Id: Armour);
        var weapon = new BagItem(rare, Level: 8);
        var weaponMaterial = new BagItem(normal);
        Begin([armour, armourMaterial, otherArmourMaterial, weapon, weaponMaterial]);

        // The weapon mission begins when the mission before it has been rewarded.
        var earlierMission = Mission(Mission(LevelUpWeapon).a_vMissionData.a_iLinkMission);
        earlierMission.a_bComplete = true;
        earlierMission.a_bRewarded = true;

        LevelUp("armorTab", armour, armourMaterial, otherArmourMaterial);
        Assert.Equal(2, Mission(UseMaterials).a_iProgressValue);
        Assert.False(Mission(LevelUpWeapon).a_bComplete);

        LevelUp("weaponTab", weapon, weaponMaterial);
        Assert.Equal(2 + 1, Mission(UseMaterials).a_iProgressValue);
        Assert.True(Mission(LevelUpWeapon).a_bComplete);

        void LevelUp(string tab, BagItem target, params BagItem[] materials)
        {
            Player.Tap(tab);
            Player.SettleInInventory();
            Open("grow", target);
            foreach (var material in materials)
                Player.TapItem(Item(material));
            Screen.StartGrowth();
            AwaitResult("Levelled up");
            CloseResult();
            Player.Tap("leave");
            Player.SettleInInventory();
        }
    }

    [Fact]
    public void Cleaning_up_the_bag_counts_the_used_items_for_the_mission_to_use_materials()
    {
        // The clean-up uses items of level 1 as materials for the others. So the first item remains.
        Begin([new(normal, Level: 5), new(normal), new(normal)]);
        int oldItemCount = CountItems();

        // Clean up items of the lowest grade.
        Player.Tap("organize");
        Player.Step(20);
        Player.Tap(Player.Widget("grades").Find<KQ_OrganizeObjectItemCtrl>()!.Owner);
        Player.Tap("startOrganize");
        Answer("Clean-up complete.");

        // The game sends the progress of its missions to the service.
        Player.Run(Player.Account.DoAPI_MISSIONS_UPDATE(onFinish: null));

        int usedItems = oldItemCount - CountItems();
        Assert.Equal(usedItems, Mission(UseMaterials).a_iProgressValue);

        int CountItems() => Player.Account.GetCharacterDB()!.a_vITEMs.Count;
    }

    [Fact]
    public void Great_smithy_results_count_for_missions_and_are_announced_in_chat()
    {
        // Two items to combine, and one to upgrade.
        var firstOfPair = new BagItem(ancient, Level: 20);
        var secondOfPair = new BagItem(ancient, Level: 20);
        var upgradable = new BagItem(ancient, Level: 20);

        // An item to level up, and the material for that.
        var almostMaxLevel = new BagItem(legend, Level: 19);
        var material = new BagItem(legend, Level: 20, Step: 20);

        // An item to reinforce.
        var almostPlus10 = new BagItem(imperishability, Step: 9);

        Begin([firstOfPair, secondOfPair, upgradable, almostMaxLevel, material, almostPlus10], (_, ledger) =>
        {
            ledger.Pay(KQ_ResourceType.ticket_P, 500);
            ledger.Pay(KQ_ResourceType.fire_halcon, 500);
        });

        // The game connects to the chat in the town.
        Player
            .GoTo(KQ_Constant.m_strSceneTown)
            .WaitFor(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.CanUSE(GROUP_TYPE.CHAT_CHANNEL));
        Player.GoTo("ui_scene_inventory").SettleInInventory();

        // Combine two items.
        Open("mix", firstOfPair);
        Player.TapItem(Item(secondOfPair));
        Player.Tap("startMix");
        AwaitResultAndChat("Combined", "combined gear into");
        Assert.Equal(1, Mission(CombineAndUpgrade).a_iProgressValue);

        // Upgrade an item.
        Open("advance", upgradable);
        Player.Tap("startAdvance");
        AwaitResultAndChat("Upgraded", "has upgraded");
        Assert.True(Mission(CombineAndUpgrade).a_bComplete);

        // Level an item up to the max level.
        Open("grow", almostMaxLevel);
        Player.TapItem(Item(material));
        Player.Tap("startGrowth");
        Answer("Level up this item?");
        AwaitResultAndChat("Levelled up", "to level 20!");

        // Reinforce an item until it is +10. Only the success is announced.
        Open("reinforce", almostPlus10);
        while (Item(almostPlus10).a_iReinforce == 9)
        {
            Assert.True(Player.HasNotRead("text_key_showoff_reinforce_10"));
            Screen.ReinforcePanel!.OnItemReinforceStartBtnClick((int)KQ_ReinforceCostType.premium);
            Player.WaitFor(() => Screen.a_vDirectValueCtrl.Exists());
            Player.WaitFor(() => Player.CanTap("reinforcePremium"));
        }

        Player.WaitFor(() => Player.HasRead("to +10!"));

        // The item is now +10. So the table of chances begins with the steps that come next, such as +13.
        Player.Tap("rates");
        Player.WaitForText("+13");
        Player.Picture("rates_ahead");
        Player.AssertInSync();

        void AwaitResultAndChat(string resultTitle, string announcement)
        {
            AwaitResult(resultTitle);
            Player.WaitFor(() => Player.HasRead(announcement), what: announcement);
            CloseResult();
        }
    }

    private KQ_MissionBase Mission(int id) =>
        Enum.GetValues<KQ_MissionType>()
            .SelectMany(Player.Missions.GetMissionBase)
            .First(mission => mission.a_vMissionData.a_iID == id);
}
