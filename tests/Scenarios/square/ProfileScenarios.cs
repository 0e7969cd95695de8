namespace Orvane.Scenarios;

/// <summary>
/// Tests the profile that opens when Aldric clicks Brenna in town, and how he can challenge her there: to a live duel,
/// or to one against a copy of her hero that the game controls.
/// </summary>
public sealed class ProfileScenarios : IDisposable
{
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
    public void Clicking_a_player_shows_a_comparison_of_stats_and_Escape_closes_one_window_at_a_time()
    {
        var heroOfBrenna = brenna.Account.GetCharacterDB()!;
        OpenProfile();
        aldric.Picture("profile");

        // The profile shows the attack value of Brenna's hero.
        Assert.Equal($"{heroOfBrenna.GetSTAT(KQ_StatType.AP):N0}", aldric.TextOf("strip/attack"));

        // Her weapon is better than his.
        Assert.Equal("icon_up", aldric.Widget("weaponArrow").Get<Sprite>()!.SpriteName);

        // A click on her weapon shows both.
        aldric.Tap(Profile.m_vUserItemEquipStateCtrl.m_vEquipSLOTs[(int)KQ_EquipPart.weapon].Owner);
        aldric.Picture("item");
        Assert.Equal("Aldric", aldric.TextOf("mine/owner"));
        Assert.Equal("Brenna", aldric.TextOf("theirs/owner"));
        aldric.Back();

        // Open his own stats beside hers, and close first those and then the profile.
        aldric.Tap("compare");
        aldric.Picture("own_sheet");
        aldric.Back();
        Assert.True(aldric.Town.ShowsProfile);
        Assert.False(aldric.CanTap("closeSheet"));
        aldric.Back();
        Assert.False(aldric.Town.ShowsProfile);
    }

    [Fact]
    public void Equipped_costumes_are_visible_to_others_in_town_in_the_profile_and_in_a_stage()
    {
        const int Wings = 2011;
        long accountOfBrenna = brenna.Account.a_lSerialNO;

        // Brenna has equipped wings. Aldric sees them on the back of her hero.
        Assert.Same(GetModelOfWings(aldric), GetModelOnBack(aldric, () => aldric.Town.a_vDicCHARs[accountOfBrenna]));

        // The profile has a slot for each of three costumes. Only the one for wings is used.
        OpenProfile();
        var costumeSlots = Profile.m_vUserItemEquipStateCtrl.m_vCostumeCTRL;
        Assert.Equal([null, Wings, null], costumeSlots.Select(slot => slot.a_vItem?.a_vCostumeItemData!.a_iID));

        // The hero also wears them in a stage.
        brenna.EnterStage(StageIds.Adventure);
        Assert.Same(GetModelOfWings(brenna), GetModelOnBack(brenna, () => brenna.HeroInStage));

        static object? GetModelOnBack(Player viewer, Func<KQ_CharacterCtrl> findHero) =>
            viewer.Ask(() => findHero().m_vMeshParts[(int)KQ_MeshPart.cape]!.Get<Renderer>()!.Mesh);

        static object? GetModelOfWings(Player viewer) =>
            viewer.Ask(() =>
            {
                var parts = KQ_ResMGR.a_inst.Load<SceneObject>("Prefabs/MeshPacks/saber_cape_4")!;
                return parts.Get<KQ_MeshPackCtrl>()!.a_vMeshPack.a_vMesh;
            });
    }

    [Fact]
    public void Opening_a_profile_fifty_times_leaks_no_objects()
    {
        string objectsAfterFirstTime = OpenProfileAndCountObjects();

        // If a profile left something behind, these numbers would grow.
        for (int opening = 2; opening <= 50; opening++)
            Assert.Equal(objectsAfterFirstTime, OpenProfileAndCountObjects());

        string OpenProfileAndCountObjects()
        {
            OpenProfile();
            aldric.Tap("profileClose");

            // Closing the profile unfolds the buttons on the right, which then cover the other player.
            aldric.WaitAndTap("more");
            aldric.Wait(0.5f);
            return $"{aldric.Town.a_dicUNIT.Count} units, {Scenes.FindAll<Animator>().Count()} animated figures";
        }
    }

    [Fact]
    public void The_challenge_button_of_a_profile_asks_first_and_then_challenges_the_player()
    {
        // Aldric clicks Brenna in town.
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
        aldric.Answer("text_key_ui_ask_battle_request", "text_key_ui_ok");

        Assert.Equal("Brenna", aldric.WaitForDuel().Opponent.a_strNickName);

        // Aldric has a much lower level than Brenna, so he loses.
        aldric.Fight().WaitForDuelResult().WaitForText("Defeat");
        aldric.Tap("done");
        aldric.SettleInTown();
    }

    [Fact]
    public void A_profile_hides_the_list_from_which_it_was_opened_until_it_closes()
    {
        var list = new SceneObject("list");
        aldric.ShowProfileFromList("Cora", KQ_MenuStyle.HallOfHonor, canAddFriend: false, hiddenWindow: list);
        aldric.Wait(0.5f);
        Assert.False(list.Active);

        // Cora is not in town, so only her copy can be challenged.
        Assert.True(aldric.CanTap("duelCopy"));
        Assert.False(aldric.CanTap("duelLive"));
        Assert.False(aldric.CanTap("addFriend"));

        // When the profile closes, the list is visible again.
        aldric.Back();
        Assert.True(list.Active);
        Assert.False(aldric.Town.ShowsProfile);
        Assert.True(aldric.Town.EnableKeyINPUT());
    }

    /// <summary>A profile hides the list from which it is opened.</summary>
    [Fact]
    public void A_list_stays_visible_if_the_player_has_no_hero_to_show()
    {
        var list = new SceneObject("list");

        // Without a hero, no profile opens that could hide the list.
        aldric.ShowProfileFromList(
            "Nobody",
            KQ_MenuStyle.HallOfHonor,
            heroClass: KQ_ClassType.none,
            hiddenWindow: list
        );

        Assert.True(list.Active);
        Assert.False(aldric.Town.ShowsProfile);
    }

    [Fact]
    public void A_player_in_town_can_also_be_challenged_to_a_live_duel_from_a_list()
    {
        // Open her profile from the hall of honour, instead of clicking her hero.
        aldric.ShowProfileFromList("Brenna", KQ_MenuStyle.HallOfHonor, canAddFriend: false);
        aldric.Wait(0.5f);

        aldric.Tap("duelLive");
        aldric.TapButton("text_key_ui_ok");

        brenna.WaitForText("Aldric challenges you");
    }

    /// <summary>Clicks Brenna's hero in town.</summary>
    private void OpenProfile()
    {
        long accountOfBrenna = brenna.Account.a_lSerialNO;
        aldric.TapAt(aldric.PointAt(aldric.Town.a_vDicCHARs[accountOfBrenna]));
        aldric.WaitFor(() => aldric.CanTap("compare"));
        aldric.Wait(0.5f);
    }
}
