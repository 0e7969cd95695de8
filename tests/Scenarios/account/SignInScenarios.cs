using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class SignInScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_new_account_and_its_hero_are_unchanged_after_a_restart()
    {
        var player = scenario.Start();
        player.WaitForBox("text_key_ui_login_init");
        player.Picture("title");
        player.TapButton("text_key_ui_continue");
        player.WaitFor(() => player.CanTap("chosenServer"));
        player.Picture("sign_in");
        player.Tap("chosenServer");
        player.Picture("servers");
        player.WaitAndTap("Embercoast");
        player.SignIn("용사1").StartAndReturn("saber");

        var hero = player.Account.GetCharDB(1)!;
        Assert.Equal(
            ("02", 2, 10),
            (player.Account.a_strGameDB, hero.a_vClassData!.a_iID, hero.a_vGEARs.Count(gear => gear != null))
        );
        Assert.True(hero is { a_lSerialNO: > 0, a_vAncientForce: not null, a_iInvenNextCount: > 0 });
        Assert.NotNull(hero.GetSKILL(KQ_SkillSLOT.basic_attack));
        Assert.True(player.Account.a_lAdventurePoint > 0);
        Assert.Equal(("Play", "Create"), (player.TextOf("start"), player.Choose("blade").TextOf("start")));
        player.Picture("heroes");
        player.AssertInSync();
        string before = Describe(player);

        scenario.Service.Restart();
        player = scenario.Restart(player);
        player.WaitForText("Your account", 3000);
        Assert.True(player.Shows("Embercoast"));

        Assert.Equal(before, Describe(player.SignIn("unasked")));
    }

    [Fact]
    public void The_progress_bar_stays_below_100_percent_while_the_account_loads()
    {
        var player = scenario.Start();
        player.AcceptQuestionsUntil(() => player.Find("popup_editbox") != null);
        player.Picture("nickname", 30);
        Assert.InRange(int.Parse(player.Texts.Single(text => text.EndsWith('%'))[..^1]), 90, 99);
    }

    [Theory]
    [InlineData(Key.Enter)]
    [InlineData(Key.PadSouth)]
    public void A_rejected_nickname_stays_in_the_field_to_be_corrected(Key ok)
    {
        var player = scenario.Start();
        player.AcceptQuestionsUntil(() => player.Find("popup_editbox") != null, "Al!");
        player.Type("Al!");
        player.Press(ok);
        player.WaitForText("That nickname isn't allowed.");
        player.Press(Key.End);
        player.Press(Key.Backspace);
        player.Type("do");
        player.Tap(Localization.Get("text_key_ui_ok"));
        player.WaitFor(() => player.Account.a_strNickName == "Aldo", 600);
    }

    [Fact]
    public void Gamepad_players_get_a_suggested_nickname()
    {
        var player = scenario.Start();
        player.RequireReactionTime();
        for (int press = 0; press < 80 && player.Find("popup_editbox") == null; press++)
            Strike();
        player.Picture("a name by gamepad");
        Assert.Equal("", player.Account.a_strNickName);

        player.Wait(1);
        player.Press(Key.PadSouth);
        player.WaitFor(() => Scenes.Current == KQ_ResMGR.CharacterScene, Player.FramesToAScene);
        Assert.Matches(@"^[A-Z][a-z]+\d{3}$", player.Account.a_strNickName);

        void Strike()
        {
            player.Press(Key.PadSouth);
            player.Wait(0.5f);
        }
    }

    [Fact]
    public void Signing_out_switches_accounts_without_mixing_their_data()
    {
        var player = scenario.Start().SignIn().CreateHero("burster");
        string first = Describe(player);
        var whisper = KQ_ChatInfo.Now(KQ_ChatInfo.Whisper, SHOW_TYPE.None, "Between us", "Bo", 7);
        KQ_ChattingMGR.a_inst.AddChatLog(whisper);
        KQ_ChattingMGR.a_inst.a_dicBegun[(GROUP_TYPE.CHAT_CHANNEL, 0)] = "Half a line";
        (KQ_ResMGR.a_eRightTopNotify, KQ_UIBase.a_bHasNewSKILL) = (KQ_RightTopNotify.friend, true);

        var choices = KQ_ResMGR.a_inst;
        (choices.a_eArenaPremiumType, choices.a_iUseGoldBoost, choices.a_CheckArenaExplanation) = (
            KQ_ShopPriceType.odin,
            1,
            true
        );
        choices.SaveMessageReuse(KQ_MessageData.a_dicMessageDATA.First(rows => rows.Value[0].a_strConfigKEY != "").Key);
        SignOut(player);
        scenario.Advance(TimeSpan.FromMinutes(1));
        player.WaitAndTap("newPlayer");
        player.SignIn("Kestrel");
        Assert.DoesNotContain(whisper, KQ_ChattingMGR.a_inst.a_vChatLog);
        Assert.Empty(KQ_ChattingMGR.a_inst.a_dicBegun);
        Assert.Equal((KQ_RightTopNotify.none, false), (KQ_ResMGR.a_eRightTopNotify, KQ_UIBase.a_bHasNewSKILL));
        Assert.Equal(("Kestrel", "Create"), (player.TextOf("nickname"), player.Choose("burster").TextOf("start")));

        // The settings of another player on this machine must not apply to a new player.
        Assert.Equal(
            (KQ_ShopPriceType.arenakey, 0, false),
            (choices.a_eArenaPremiumType, choices.a_iUseGoldBoost, choices.a_CheckArenaExplanation)
        );
        Assert.DoesNotContain(KQ_MessageData.a_dicMessageDATA.Values, rows => rows[0].a_iReuse != 0);

        SignOut(player);
        player.WaitForText("Who's playing?");
        player.Picture("who_is_playing");
        player.Press(Key.Enter);
        Assert.Equal("Kestrel", player.SignIn("unasked").TextOf("nickname"));

        SignOut(player);
        player.WaitAndTap("Aldric");
        Assert.Equal(first, Describe(player.SignIn("unasked")));
    }

    [Fact]
    public void A_second_window_takes_the_account_over_and_the_first_takes_it_back()
    {
        var first = scenario.Start().SignIn().CreateHero("burster");
        var second = scenario.Start("second");
        second.TapButton("text_key_ui_continue");
        second.WaitForText("Who's playing?");
        second.Press(Key.Tab);
        second.Press(Key.Down);
        Assert.Equal("newPlayer", second.FocusedControl?.Name);

        second.WaitAndTap("Aldric");
        second.WaitAndTap("enter");
        second.WaitForBox("text_key_change_device");
        Assert.True(first.IsOnline(GROUP_TYPE.GAME_ROOM));

        second.SignIn();
        first.WaitForBox("text_key_change_device_caution");
        Assert.Equal(Describe(first), Describe(second));

        // A request that the first device had not sent yet must fail, and must not look successful.
        first.Run(first.Account.DoAPI_CREATE_CHAR(1, KQ_InfluenceType.Deva, KQ_ElementType.Fire, null));
        Assert.True(first.Account.m_bAPIResultFail);
        first.TapButton("text_key_ui_reconnect");
        first.RunTo("ui_scene_login").SignIn();

        second.WaitForBox("text_key_change_device_caution");
        Assert.Equal("Create", first.Choose("saber").TextOf("start"));
    }

    [Fact]
    public void Maintenance_announced_during_a_retry_message_restarts_the_game()
    {
        var player = scenario.Start().SignIn();
        scenario.Faults.Fail(KQ_API.kq_create_char, Fault.Refused, 2);
        player.Choose("burster").Tap("start");
        player.WaitForBox("text_key_error_connect");
        player.ScenesSeen.Clear();

        scenario.Service.RoomServer.AnnounceMaintenance();
        player.RunTo("ui_scene_login").SignIn();

        Assert.Contains(KQ_ResMGR.StartScene, player.ScenesSeen);
        Assert.Equal("Create", player.Choose("burster").TextOf("start"));
        Assert.Equal("Play", player.StartAndReturn("burster").TextOf("start"));
    }

    [Fact]
    public void An_account_deletion_with_a_lost_reply_succeeds_on_retry_and_signs_out()
    {
        var player = scenario.Start().SignIn().CreateHero("burster");
        long deleted = player.Account.a_lSerialNO;
        scenario.Faults.Fail(KQ_API.kq_delete_account, Fault.Lost, 2);

        player.Account.Start(player.Account.DoAPI_DELETE_ACCOUNT());
        player.AcceptQuestionsUntil(() => Scenes.Current == "ui_scene_login");
        player.SignIn("Aldric");

        Assert.NotEqual(deleted, player.Account.a_lSerialNO);
        Assert.Equal(("Aldric", "Create"), (player.TextOf("nickname"), player.Choose("burster").TextOf("start")));
    }

    [Fact]
    public void A_failed_sign_out_after_an_account_deletion_can_only_be_retried()
    {
        var player = scenario.Start().SignIn().CreateHero("burster");
        scenario.Faults.Fail(SignInCalls.Leave, Fault.Refused);

        player.Account.Start(player.Account.DoAPI_DELETE_ACCOUNT());
        player.WaitForBox("text_key_ui_logout_error");
        player.Press(Key.Escape);
        player.Wait(0.5f);

        Assert.False(player.CanTap(Localization.Get("text_key_ui_cancel")));
        player.TapButton("text_key_ui_popup_retry");
        player.RunTo("ui_scene_login");
    }

    [Theory]
    [InlineData(Fault.Lost, "Create")]
    [InlineData(Fault.Refused, "Play")]
    public void Signing_in_after_an_uncertain_account_deletion_shows_whether_it_succeeded(Fault fault, string caption)
    {
        var player = scenario.Start().SignIn().CreateHero("burster");
        scenario.Faults.Fail(KQ_API.kq_delete_account, fault, 2);

        player.Account.Start(player.Account.DoAPI_DELETE_ACCOUNT());
        player.TapButton("text_key_ui_ignore");
        player.RunTo("ui_scene_login").SignIn();

        Assert.Equal((caption, true), (player.Choose("burster").TextOf("start"), player.Account.IsSyncAPI()));
    }

    private static void SignOut(Player player)
    {
        player.WaitAndTap("signOut");
        player.TapButton("text_key_ui_ok");
        player.WaitForBox("text_key_ui_login_init");
        player.TapButton("text_key_ui_continue");
    }

    private static string Describe(Player player)
    {
        var account = player.Account;
        var heroes = account
            .Heroes.Where(hero => hero.a_lSerialNO > 0)
            .Select(hero =>
                $"{hero.ToJSON()} {hero.GetSTAT(KQ_StatType.AP)} "
                + $"{JsonNode.Array(hero.a_vITEMs.Select(item => item.ToJSON()!))} {hero.a_dicSKILLs.Count}"
            );
        return string.Join(
            ' ',
            [account.a_lSerialNO, account.a_strNickName, account.a_btSlotIndex, account.a_lAdventurePoint, .. heroes]
        );
    }
}
