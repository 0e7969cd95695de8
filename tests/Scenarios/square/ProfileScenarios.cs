namespace Orvane.Scenarios;

/// <summary>
/// Tests the profile that opens when Aldric clicks Brenna in town, and how he can challenge her there: to a live duel,
/// or to one against a copy of her hero that the game controls.
/// </summary>
public sealed class ProfileScenarios : IDisposable
{
    /// <summary>ID of the costume that Brenna has equipped.</summary>
    private const int Wings = 2011;

    private readonly Scenario scenario = new();
    private readonly Player aldric;
    private readonly Player brenna;

    public ProfileScenarios()
    {
        aldric = scenario.StartInTown("Aldric", level: 10);
        brenna = scenario.StartInTown("Brenna", level: 60, slot: 1, prepare: (hero, _) =>
        {
            // Equip her wings.
            var wings = hero.Record.a_vCOSTUMEITEMs[1];
            wings.m_bGearSet[0] = true;
            wings.m_bSelected[0] = true;
        });
        aldric.WaitFor(() => aldric.Town.a_vDicCHARs.Count == 2);

        // Fold the side buttons, because they cover the other player.
        aldric.Town.FoldRightGroup(bFolded: true);
        aldric.Wait(2);
    }

    private KQ_UserInformationCtrl Profile => aldric.Town.a_vUserInformationCTRL!;

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_profile_of_another_player_shows_their_hero_and_compares_their_items_with_your_own()
    {
        var heroOfBrenna = brenna.Account.GetCharacterDB()!;
        OpenProfile();
        aldric.Picture("profile");
        Assert.Equal($"{heroOfBrenna.GetSTAT(KQ_StatType.AP):N0}", aldric.TextOf("strip/attack"));

        // Brenna has a much higher level than Aldric. An arrow says that her weapon is better than his.
        Assert.Equal("icon_up", aldric.Widget("weaponArrow").Get<Sprite>()!.SpriteName);

        // A click on her weapon shows both.
        aldric.Tap(Profile.m_vUserItemEquipStateCtrl.m_vEquipSLOTs[(int)KQ_EquipPart.weapon].Owner);
        aldric.Picture("item");
        Assert.Equal("Aldric", aldric.TextOf("mine/owner"));
        Assert.Equal("Brenna", aldric.TextOf("theirs/owner"));

        // Escape closes the items, but not the profile.
        aldric.PressEscape();
        aldric.Wait(0.5f);
        Assert.Null(aldric.Find("theirs/owner"));
        Assert.True(aldric.Town.ShowsProfile);
    }

    [Fact]
    public void Equipped_wings_are_visible_in_the_profile_and_on_the_hero_both_in_town_and_in_a_stage()
    {
        // Aldric sees Brenna's wings on the back of her hero.
        long accountOfBrenna = brenna.Account.a_lSerialNO;
        var heroInTown = aldric.InGame(() => aldric.Town.a_vDicCHARs[accountOfBrenna]);
        Assert.Same(GetModelOfWings(aldric), GetModelOnBack(aldric, heroInTown));

        // Her profile has slots for three costumes. The second one is for wings.
        OpenProfile();
        var costumeSlots = Profile.m_vUserItemEquipStateCtrl.m_vCostumeCTRL;
        Assert.Equal([null, Wings, null], costumeSlots.Select(slot => slot.a_vItem?.a_vCostumeItemData!.a_iID));

        // In a stage, Brenna sees them on the back of her hero too.
        brenna.EnterStage(StageIds.Adventure);
        Assert.Same(GetModelOfWings(brenna), GetModelOnBack(brenna, brenna.HeroInStage));
    }

    [Fact]
    public void Opening_a_profile_fifty_times_leaks_no_objects()
    {
        OpenAndCloseProfile();
        int units = aldric.Town.a_dicUNIT.Count;
        int animatedFigures = Scenes.FindAll<Animator>().Count();

        for (int opening = 2; opening <= 50; opening++)
        {
            OpenAndCloseProfile();

            // Nothing is left over from the profile.
            Assert.Equal(units, aldric.Town.a_dicUNIT.Count);
            Assert.Equal(animatedFigures, Scenes.FindAll<Animator>().Count());
        }
    }

    [Fact]
    public void The_challenge_button_of_a_profile_asks_first_and_then_challenges_the_player()
    {
        OpenProfile();

        aldric.Tap("duelLive");

        // The game asks whether he really wants to challenge her.
        aldric.TapButton("text_key_ui_ok");

        brenna.WaitForText("Aldric challenges you");
    }

    [Fact]
    public void A_duel_against_a_players_AI_copy_ends_with_a_result_and_leads_back_to_town()
    {
        // Aldric clicks Brenna in town, and challenges a copy of her hero that the game controls.
        OpenProfile();

        aldric.Tap("duelCopy");
        aldric.AnswerMessageBox("text_key_ui_ask_battle_request", "text_key_ui_ok");

        Assert.Equal("Brenna", aldric.WaitForDuel().Opponent.a_strNickName);

        // Aldric has a much lower level than Brenna, so he loses.
        aldric.Fight().WaitForDuelResult().WaitForText("Defeat");
        aldric.Tap("done");
        aldric.ArriveInTown();
    }

    /// <summary>A profile can also be opened from a list, such as a ranking.</summary>
    [Fact]
    public void A_profile_hides_the_list_from_which_it_was_opened_until_it_closes()
    {
        var list = new SceneObject("list");
        aldric.ShowProfileFromList("Brenna", KQ_MenuStyle.HallOfHonor, hiddenWindow: list);
        aldric.Wait(0.5f);
        Assert.False(list.Active);

        // Compare her hero with his own. The first Escape closes only the comparison.
        aldric.Tap("compare");
        aldric.Picture("own_sheet");
        aldric.PressEscape();
        Assert.False(aldric.CanTap("closeSheet"));
        Assert.True(aldric.Town.ShowsProfile);
        Assert.False(list.Active);

        // The second Escape closes the profile. The list is visible, and the keys move the hero again.
        aldric.PressEscape();
        Assert.False(aldric.Town.ShowsProfile);
        Assert.True(list.Active);
        Assert.True(aldric.Town.EnableKeyINPUT());
    }

    /// <summary>
    /// A profile hides the list from which it is opened. It does not open for a player without a hero.
    /// </summary>
    [Fact]
    public void A_list_stays_visible_if_the_player_has_no_hero_to_show()
    {
        const KQ_ClassType NoHero = KQ_ClassType.none;
        var list = new SceneObject("list");

        aldric.ShowProfileFromList("Nobody", KQ_MenuStyle.HallOfHonor, heroClass: NoHero, hiddenWindow: list);

        Assert.False(aldric.Town.ShowsProfile);
        Assert.True(list.Active);
    }

    /// <summary>Players in town can fight a live duel. Of all others, only a copy can be challenged.</summary>
    [Fact]
    public void A_profile_opened_from_a_list_offers_a_live_duel_only_if_the_player_is_in_town()
    {
        // Cora is not in town. This list also doesn't allow friend requests.
        aldric.ShowProfileFromList("Cora", KQ_MenuStyle.HallOfHonor, canAddFriend: false);
        aldric.Wait(0.5f);
        Assert.True(aldric.CanTap("duelCopy"));
        Assert.False(aldric.CanTap("duelLive"));
        Assert.False(aldric.CanTap("addFriend"));
        aldric.PressEscape();

        // Brenna is in town.
        aldric.ShowProfileFromList("Brenna", KQ_MenuStyle.HallOfHonor, canAddFriend: false);
        aldric.Wait(0.5f);
        aldric.Tap("duelLive");
        aldric.TapButton("text_key_ui_ok");
        brenna.WaitForText("Aldric challenges you");
    }

    /// <summary>Returns the 3D model that the hero has on the back.</summary>
    private static object? GetModelOnBack(Player viewer, KQ_CharacterCtrl hero) =>
        viewer.InGame(() => hero.m_vMeshParts[(int)KQ_MeshPart.cape]!.Get<Renderer>()!.Mesh);

    private static object? GetModelOfWings(Player viewer) =>
        viewer.InGame(() =>
        {
            var parts = KQ_ResMGR.a_inst.Load<SceneObject>("Prefabs/MeshPacks/saber_cape_4")!;
            return parts.Get<KQ_MeshPackCtrl>()!.a_vMeshPack.a_vMesh;
        });

    private void OpenAndCloseProfile()
    {
        OpenProfile();
        aldric.Tap("profileClose");

        // Closing the profile unfolds the buttons on the right, which then cover the other player. Fold them.
        aldric.WaitAndTap("more");
        aldric.Wait(0.5f);
    }

    /// <summary>Clicks Brenna's hero in town.</summary>
    private void OpenProfile()
    {
        long accountOfBrenna = brenna.Account.a_lSerialNO;
        aldric.TapAt(aldric.ScreenPositionOf(aldric.Town.a_vDicCHARs[accountOfBrenna]));
        aldric.WaitFor(() => aldric.CanTap("compare"));
        aldric.Wait(0.5f);
    }
}
