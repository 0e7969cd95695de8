using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Scenarios;

/// <summary>
/// Checks that work in the smithy counts for missions, and that great results are announced in the chat.
/// </summary>
public sealed class SmithyMissionScenarios : SmithyVisit
{
    private const int Armour = 2110101;

    /// <summary>Id of the mission to use up ten materials.</summary>
    private const int UseMaterials = 2041;

    /// <summary>Id of the mission to combine or upgrade items, two times in all.</summary>
    private const int CombineOrUpgrade = 2051;

    /// <summary>Id of the mission to get a weapon to level 5.</summary>
    private const int LevelUpWeapon = 20104;

    private readonly BagItem ancientItem = new(ancient, Level: 20);
    private readonly BagItem otherAncientItem = new(ancient, Level: 20);
    private readonly BagItem upgradable = new(ancient, Level: 20);
    private readonly BagItem almostMaxLevel = new(legend, Level: 19);
    private readonly BagItem materialForLastLevel = new(legend, Level: 20, Reinforcement: 20);
    private readonly BagItem almostPlus10 = new(imperishability, Reinforcement: 9);

    public SmithyMissionScenarios() => Scenario.AutomaticPopups = AutomaticPopups.Achievements;

    /// <summary>
    /// One mission is to use up materials for levelling up items. Another one is to level up a weapon that then has
    /// level 5 or more.
    /// </summary>
    [Fact]
    public void Levelling_up_any_gear_counts_the_materials_but_only_a_weapon_completes_the_weapon_mission()
    {
        var armour = new BagItem(Grade: rare, Level: 8, Id: Armour);
        var armourMaterial = new BagItem(Grade: normal, Id: Armour);
        var otherArmourMaterial = new BagItem(Grade: normal, Id: Armour);
        var weapon = new BagItem(Grade: rare, Level: 8);
        var weaponMaterial = new BagItem(Grade: normal);
        StartWithItems([armour, armourMaterial, otherArmourMaterial, weapon, weaponMaterial]);

        // The mission for materials counts from the start, but the one for a weapon only after an earlier mission.
        UnlockMission(LevelUpWeapon);

        LevelUp("armorTab", armour, armourMaterial, otherArmourMaterial);
        Assert.Equal(2, Mission(UseMaterials).a_iProgressValue);
        Assert.False(Mission(LevelUpWeapon).a_bComplete);

        LevelUp("weaponTab", weapon, weaponMaterial);
        Assert.Equal(3, Mission(UseMaterials).a_iProgressValue);
        Assert.True(Mission(LevelUpWeapon).a_bComplete);
    }

    /// <summary>
    /// Cleaning up makes room in the bag. It levels up some items, and uses up others as materials for that.
    /// </summary>
    [Fact]
    public void The_mission_to_use_materials_also_counts_those_that_are_used_for_cleaning_up()
    {
        // Even all weak items together don't take the best one to its highest level, so each is used up.
        const int WeakSword = 100110;
        var bestItem = new BagItem(Grade: normal, Level: 2);
        var material = new BagItem(Grade: normal, Id: WeakSword);
        var otherMaterial = new BagItem(Grade: normal, Id: WeakSword);
        StartWithItems([bestItem, material, otherMaterial]);
        int oldItemCount = CountItems();

        CleanUpNormalItems();
        Assert.True(StillHas(bestItem));
        Assert.False(StillHas(material));
        Assert.False(StillHas(otherMaterial));

        // Count all items, because the clean-up may also have used up one that the hero had before.
        SendMissionProgress();
        int usedItems = oldItemCount - CountItems();
        Assert.Equal(usedItems, Mission(UseMaterials).a_iProgressValue);
    }

    /// <summary>
    /// The game tells other players about great results: a combined or upgraded item of a high grade, the max level,
    /// and reinforcement to +10. One mission counts combined and upgraded items.
    /// </summary>
    [Fact]
    public void Great_smithy_results_are_announced_in_chat_and_some_of_them_count_for_a_mission()
    {
        StartInChat([ancientItem, otherAncientItem, upgradable, almostMaxLevel, materialForLastLevel, almostPlus10]);

        Combine(ancientItem, otherAncientItem);
        CloseAnnouncedResult("combined gear into");
        Assert.Equal(1, Mission(CombineOrUpgrade).a_iProgressValue);

        Upgrade(upgradable);
        CloseAnnouncedResult("has upgraded");
        Assert.Equal(2, Mission(CombineOrUpgrade).a_iProgressValue);

        LevelUpToMaxLevel(almostMaxLevel, materialForLastLevel);
        CloseAnnouncedResult("to level 20!");

        FailToReinforceWithoutAnnouncement(almostPlus10);
        ReinforceAtSecondAttempt(almostPlus10);
        WaitForAnnouncement("to +10!");
        Player.AssertSameDataAsService();
    }

    /// <summary>Starts with tickets and stones for the smithy, and goes to the town to connect to the chat.</summary>
    private void StartInChat(BagItem[] items)
    {
        StartWithItems(items, (_, ledger) =>
        {
            ledger.Grant(KQ_ResourceType.ticket_P, 500);
            ledger.Grant(KQ_ResourceType.fire_halcon, 500);
        });
        Player.GoTo(KQ_Constant.m_strSceneTown).WaitFor(() => Player.IsConnectedTo(GROUP_TYPE.CHAT_CHANNEL));
        Player.GoTo("ui_scene_inventory").WaitForInventory();
    }

    private int CountItems() => Player.Account.GetCharacterDB()!.a_vITEMs.Count;

    private void CleanUpNormalItems()
    {
        Player.Tap("organize");
        Player.Step(20);

        // The first button is for the lowest grade.
        Player.Tap(Player.Widget("grades").Find<KQ_OrganizeObjectItemCtrl>()!.Owner);
        Player.Tap("startOrganize");
        AnswerMessageBox("Clean-up complete.");
    }

    /// <summary>
    /// Lets the game send its progress to the service. Only then does a mission count what a clean-up has used up.
    /// </summary>
    private void SendMissionProgress() => Player.Run(Player.Account.DoAPI_MISSIONS_UPDATE(onFinish: null));

    private void Combine(BagItem item, BagItem other)
    {
        OpenSmithy(CombineButton, item);
        Player.TapItem(Item(other));
        Player.Tap("startMix");
        WaitForResult("Combined");
    }

    private void Upgrade(BagItem item)
    {
        OpenSmithy(UpgradeButton, item);
        Player.Tap("startAdvance");
        WaitForResult("Upgraded");
    }

    /// <summary>Levels an item up with a reinforced material, which gives enough experience for that.</summary>
    private void LevelUpToMaxLevel(BagItem item, BagItem material)
    {
        OpenSmithy(LevelUpButton, item);
        Player.TapItem(Item(material));
        Player.Tap("startGrowth");
        AnswerMessageBox("Level up this item?");
        WaitForResult("Levelled up");
    }

    private void FailToReinforceWithoutAnnouncement(BagItem item)
    {
        OpenSmithy(ReinforceButton, item);
        Reinforce(isLucky: false);
        Assert.Equal(item.Reinforcement, Item(item).a_iReinforce);
        Assert.True(Player.IsTextAbsentFromChat("text_key_showoff_reinforce_10"));
    }

    private void ReinforceAtSecondAttempt(BagItem item)
    {
        Reinforce(isLucky: true);
        Assert.Equal(item.Reinforcement + 1, Item(item).a_iReinforce);
    }

    /// <summary>Completes the mission before this one. Only then does this one count.</summary>
    private void UnlockMission(int id)
    {
        var earlierMission = Mission(Mission(id).a_vMissionData.a_iLinkMission);
        earlierMission.a_bComplete = true;
        earlierMission.a_bRewarded = true;
    }

    private void LevelUp(string tab, BagItem target, params BagItem[] materials)
    {
        Player.Tap(tab);
        Player.WaitForInventory();
        OpenSmithy(LevelUpButton, target);
        foreach (var material in materials)
            Player.TapItem(Item(material));
        Screen.StartGrowth();
        WaitForResult("Levelled up");
        CloseResult();
        Player.Tap("leave");
        Player.WaitForInventory();
    }

    /// <summary>Tries premium reinforcement on the open panel, and waits until the result has been shown.</summary>
    /// <param name="isLucky">Whether the attempt succeeds.</param>
    private void Reinforce(bool isLucky)
    {
        // An attempt succeeds if the random number is below the chance.
        Scenario.SeedRandomSoThat(() => isLucky ? LocalRandom.Value < 0.01f : LocalRandom.Value > 0.99f);
        Screen.ReinforcePanel!.OnItemReinforceStartBtnClick((int)KQ_ReinforceCostType.premium);
        Player.WaitFor(() => Screen.a_vDirectValueCtrl.Exists());
        Player.WaitFor(() => Player.CanTap("reinforcePremium"));
    }

    private void WaitForAnnouncement(string words) =>
        Player.WaitFor(() => Player.ChatContains(words), what: $"the announcement \"{words}\"");

    /// <summary>Waits until the chat announces the shown result, and closes it.</summary>
    private void CloseAnnouncedResult(string words)
    {
        WaitForAnnouncement(words);
        CloseResult();
    }

    private KQ_MissionBase Mission(int id) =>
        Enum.GetValues<KQ_MissionType>()
            .SelectMany(Player.Missions.GetMissionBase)
            .First(mission => mission.a_vMissionData.a_iID == id);
}
