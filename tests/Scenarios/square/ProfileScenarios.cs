namespace Orvane.Scenarios;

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
            var wings = hero.Record.a_vCOSTUMEITEMs[1];
            wings.m_bGearSet[0] = wings.m_bSelected[0] = true;
        });
        aldric.WaitFor(() => aldric.Town.a_vDicCHARs.Count == 2);

        // Fold the side buttons, because they cover the other player.
        aldric.Town.FoldRightGroup(true);
        aldric.Wait(2);
    }

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Clicking_a_player_shows_a_comparison_of_stats_and_Escape_closes_one_window_at_a_time()
    {
        var hers = brenna.Account.GetCharacterDB()!;
        OpenProfile();
        aldric.Picture("profile");
        Assert.Equal($"{hers.GetSTAT(KQ_StatType.AP):N0}", aldric.TextOf("strip/attack"));
        Assert.Equal("icon_up", aldric.Widget("weaponArrow").Get<Sprite>()!.SpriteName);

        aldric.Tap(Profile.m_vUserItemEquipStateCtrl.m_vEquipSLOTs[(int)KQ_EquipPart.weapon].Owner);
        aldric.Picture("item");
        Assert.Equal(("Aldric", "Brenna"), (aldric.TextOf("mine/owner"), aldric.TextOf("theirs/owner")));
        aldric.Back();
        aldric.Tap("compare");
        aldric.Picture("own_sheet");
        aldric.Back();
        Assert.True(aldric.Town.ShowsProfile && !aldric.CanTap("closeSheet"));

        aldric.Back();
        Assert.False(aldric.Town.ShowsProfile);
    }

    [Fact]
    public void Equipped_costumes_are_visible_to_others_in_town_in_the_profile_and_in_a_stage()
    {
        object? Wings(Player seer, Func<KQ_CharacterCtrl?> unit) =>
            seer.Ask(() => unit()!.m_vMeshParts[(int)KQ_MeshPart.cape]!.Get<Renderer>()!.Mesh);
        object? Pack(Player seer) =>
            seer.Ask(() =>
                KQ_ResMGR
                    .a_inst.Load<SceneObject>("Prefabs/MeshPacks/saber_cape_4")!
                    .Get<KQ_MeshPackCtrl>()!
                    .a_vMeshPack.a_vMesh
            );

        long id = brenna.Account.a_lSerialNO;
        Assert.Same(Pack(aldric), Wings(aldric, () => aldric.Town.a_vDicCHARs[id]));
        OpenProfile();
        var slots = Profile.m_vUserItemEquipStateCtrl.m_vCostumeCTRL;
        Assert.Equal([null, 2011, null], slots.Select(slot => slot.a_vItem?.a_vCostumeItemData!.a_iID));

        brenna.EnterStage(StageIds.Adventure);
        Assert.Same(Pack(brenna), Wings(brenna, () => brenna.Stage.a_vMainChar));
    }

    [Fact]
    public void Opening_a_profile_fifty_times_leaks_no_objects()
    {
        (int, int) OpenAndCount()
        {
            OpenProfile();
            aldric.Tap("profileClose");

            // Closing the profile unfolds the buttons on the right, which then cover the other player.
            aldric.WaitAndTap("more");
            aldric.Wait(0.5f);
            return (aldric.Town.a_dicUNIT.Count, Scenes.FindAll<Animator>().Count());
        }

        var first = OpenAndCount();
        for (int opening = 1; opening < 50; opening++)
            Assert.Equal(first, OpenAndCount());
    }

    [Fact]
    public void The_challenge_button_of_a_profile_asks_first_and_then_challenges_the_player()
    {
        OpenProfile();
        aldric.Tap("duelLive");
        aldric.TapButton("text_key_ui_ok");
        brenna.WaitForText("Aldric challenges you");
    }

    private KQ_UserInformationCtrl Profile => aldric.Town.a_vUserInformationCTRL!;

    [Fact]
    public void Closing_a_profile_shows_the_list_again_and_live_duels_need_the_player_in_town()
    {
        var town = aldric.Town;
        var list = new SceneObject("list");
        town.ShowUserInfo(
            null,
            null,
            null,
            null,
            0,
            "Nobody",
            "",
            -1,
            0,
            KQ_ClassType.none,
            KQ_MenuStyle.HallOfHonor,
            true,
            list
        );
        Assert.True(list.Active && !town.ShowsProfile);

        town.ShowUserInfo(
            null,
            null,
            null,
            null,
            0,
            "Cora",
            "",
            -1,
            0,
            KQ_ClassType.blade,
            KQ_MenuStyle.HallOfHonor,
            false,
            list
        );
        aldric.Wait(0.5f);
        Assert.Equal((false, true), (list.Active, aldric.CanTap("duelCopy")));
        Assert.False(aldric.CanTap("duelLive") || aldric.CanTap("addFriend"));
        aldric.Back();
        Assert.True(list.Active && !town.ShowsProfile && town.EnableKeyINPUT());

        town.ShowUserInfo(
            null,
            null,
            null,
            null,
            0,
            "Brenna",
            "",
            -1,
            0,
            KQ_ClassType.blade,
            KQ_MenuStyle.HallOfHonor,
            false,
            list
        );
        aldric.Wait(0.5f);
        aldric.Tap("duelLive");
        aldric.TapButton("text_key_ui_ok");
        brenna.WaitForText("Aldric challenges you");
    }

    [Fact]
    public void A_duel_against_a_players_AI_copy_ends_with_a_result_and_leads_back_to_town()
    {
        OpenProfile();
        aldric.Tap("duelCopy");
        aldric.Answer("text_key_ui_ask_battle_request", "text_key_ui_ok");
        Assert.Equal("Brenna", aldric.WaitForDuel().Opponent.a_strNickName);
        aldric.Fight().WaitForDuelResult().WaitForText("Defeat");
        aldric.Tap("done");
        aldric.SettleInTown();
    }

    private void OpenProfile()
    {
        long id = brenna.Account.a_lSerialNO;
        var chest = aldric.Town.a_vDicCHARs[id].Owner.Position + Vector3.UnitY;
        aldric.TapAt((Camera.Main!.WorldToViewport(chest).AsVector2() - new Vector2(0.5f)) * Screen.Size);
        aldric.WaitFor(() => aldric.CanTap("compare"));
        aldric.Wait(0.5f);
    }
}
