using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests signing in and out. Several players can have an account on one device, and one player can use several devices.
/// </summary>
public sealed class SignInScenarios : IDisposable
{
    private const string LoginScene = KQ_ResMGR.LoginScene;
    private const string Town = KQ_Constant.m_strSceneTown;
    private const string SecondServer = "Embercoast";

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_new_account_and_its_hero_are_unchanged_after_a_restart()
    {
        // The game would suggest neither this server nor this nickname, so it has to remember them.
        var player = scenario.StartGame();
        ChooseSecondServer(player);
        player.SignIn("용사1").StartAndReturn("saber");
        AssertNewAccountIsComplete(player);
        player.AssertSameDataAsService();
        string accountBefore = Describe(player);

        scenario.Service.Restart();
        player = scenario.RestartGame(player);

        // The game remembers the server and the account, so it doesn't ask for a nickname again.
        player.WaitForText("Your account", frames: 3000);
        Assert.True(player.Shows(SecondServer));
        SignInWithoutNickname(player);
        Assert.Equal(accountBefore, Describe(player));
    }

    [Theory]
    [InlineData(Key.Enter)]
    [InlineData(Key.PadSouth)]
    public void A_rejected_nickname_stays_in_the_field_to_be_corrected(Key confirmKey)
    {
        var player = scenario.StartGame();
        player.AcceptQuestionsUntil(() => player.Find("popup_editbox") != null);
        player.Type("Al!");
        player.Press(confirmKey);
        player.WaitForText("That nickname isn't allowed.");

        // Replace the exclamation mark.
        player.Press(Key.End);
        player.Press(Key.Backspace);
        player.Type("do");
        player.TapButton("text_key_ui_ok");

        player.WaitFor(() => player.Account.a_strNickName == "Aldo", frames: 600);
    }

    [Fact]
    public void Gamepad_players_can_accept_a_suggested_nickname()
    {
        const int MaxPresses = 80;
        var player = scenario.StartGame();

        player.RequireReactionTime();

        // Press the same button until the game asks for a nickname.
        for (int press = 0; press < MaxPresses && player.Find("popup_editbox") == null; press++)
        {
            player.Press(Key.PadSouth);
            player.Wait(0.5f);
        }

        player.Picture("a name by gamepad");
        Assert.Equal("", player.Account.a_strNickName);

        // The next press accepts the suggestion, which is a name with three digits.
        player.Wait(1);
        player.Press(Key.PadSouth);
        player.WaitFor(() => Scenes.Current == KQ_ResMGR.CharacterScene, Player.FramesToAScene);
        Assert.Matches(@"^[A-Z][a-z]+\d{3}$", player.Account.a_strNickName);
    }

    [Fact]
    public void Players_of_the_same_device_can_switch_between_their_accounts()
    {
        var player = scenario.StartGame().SignIn("Aldric").CreateHero("burster");
        string accountOfAldric = Describe(player);

        // A minute later, Kestrel signs in as a new player, and has no hero yet.
        SignOut(player);
        scenario.AdvanceClock(TimeSpan.FromMinutes(1));
        player.WaitAndTap("newPlayer");
        player.SignIn("Kestrel").SelectHero("burster");
        Assert.Equal("Kestrel", player.TextOf("nickname"));
        Assert.Equal("Create", player.TextOf("start"));

        // Kestrel was the last player. So the game offers this account first, and Enter is enough to choose it.
        SignOut(player);
        player.WaitForText("Who's playing?");
        player.Picture("who_is_playing");
        player.Press(Key.Enter);
        SignInWithoutNickname(player);
        Assert.Equal("Kestrel", player.TextOf("nickname"));

        // Aldric can choose their own account, which has not changed.
        SignOut(player);
        player.WaitAndTap("Aldric");
        SignInWithoutNickname(player);
        Assert.Equal(accountOfAldric, Describe(player));
    }

    [Fact]
    public void The_next_player_on_a_device_does_not_see_the_messages_of_the_previous_one()
    {
        var player = scenario.StartGame().SignIn("Aldric").CreateHero("burster");

        // Aldric has received a whisper, and has begun to write a line.
        var chat = KQ_ChattingMGR.a_inst;
        var whisper = KQ_ChatInfo.Now(KQ_ChatInfo.Whisper, SHOW_TYPE.None, "Between us", strWritter: "Bo", lUnitID: 7);
        chat.AddChatLog(whisper);
        chat.a_dicBegun[(GROUP_TYPE.CHAT_CHANNEL, 0)] = "Half a line";

        // Marks in the menus tell Aldric about a friend and a skill.
        KQ_ResMGR.a_eRightTopNotify = KQ_RightTopNotify.friend;
        KQ_UIBase.a_bHasNewSKILL = true;

        SignOut(player);
        player.WaitAndTap("newPlayer");
        player.SignIn("Kestrel");

        Assert.DoesNotContain(whisper, chat.a_vChatLog);
        Assert.Empty(chat.a_dicBegun);
        Assert.Equal(KQ_RightTopNotify.none, KQ_ResMGR.a_eRightTopNotify);
        Assert.False(KQ_UIBase.a_bHasNewSKILL);
    }

    [Fact]
    public void The_next_player_on_a_device_does_not_pay_for_what_the_previous_one_has_chosen()
    {
        var player = scenario.StartGame().SignIn("Aldric").CreateHero("burster");

        // Aldric pays for the arena with odin, and uses a boost for gold.
        var settings = KQ_ResMGR.a_inst;
        settings.a_eArenaPremiumType = KQ_ShopPriceType.odin;
        settings.a_iUseGoldBoost = 1;

        SignOut(player);
        player.WaitAndTap("newPlayer");
        player.SignIn("Kestrel");

        Assert.Equal(KQ_ShopPriceType.arenakey, settings.a_eArenaPremiumType);
        Assert.Equal(0, settings.a_iUseGoldBoost);
    }

    [Fact]
    public void A_player_can_move_the_account_to_a_second_device_and_back()
    {
        var firstDevice = scenario.StartGame().SignIn("Aldric").CreateHero("burster").GoTo(Town).ArriveInTown();

        // Sign in as the same player on a second device. It asks before it ends the game on the first one.
        var secondDevice = ChooseAldricOnSecondDevice();
        secondDevice.WaitAndTap("enter");
        secondDevice.WaitForMessageBox("text_key_change_device");
        Assert.True(firstDevice.IsConnectedTo(GROUP_TYPE.GAME_ROOM));

        // The player agrees. Now the second device has the account, and the first one says so.
        secondDevice.SignIn().GoTo(Town);
        firstDevice.WaitForMessageBox("text_key_change_device_caution");
        Assert.Equal(Describe(firstDevice), Describe(secondDevice));

        // Sign in on the first device again. Now the second one shows the message.
        firstDevice.TapButton("text_key_ui_reconnect");
        firstDevice.WaitForScene(LoginScene).SignIn().GoTo(Town);
        secondDevice.WaitForMessageBox("text_key_change_device_caution");
    }

    [Fact]
    public void A_device_cannot_create_a_hero_after_another_one_has_taken_the_account_over()
    {
        var firstDevice = scenario.StartGame().SignIn("Aldric").CreateHero("burster");
        ChooseAldricOnSecondDevice().SignIn();

        // The first device still tries to create a second hero. Only now it learns that the account has moved.
        firstDevice.SelectHero("saber").Tap("start");
        firstDevice.WaitForMessageBox("text_key_change_device_caution");

        Assert.Equal(1, scenario.InService(service => service.Db.QueryScalar<int>($"SELECT count(*) FROM character")));
    }

    [Fact]
    public void Maintenance_restarts_the_game_even_while_it_asks_whether_to_retry()
    {
        var player = scenario.StartInTown();

        // The account can't be saved, not even when the game repeats the request by itself. So it asks about a retry.
        scenario.Faults.Fail(KQ_API.kq_begin_save, Fault.Refused, times: 2);
        player.Account.Start(player.Account.Save(onFinish: null));
        player.WaitForMessageBox("text_key_error_connect");

        // The player has not answered yet when the maintenance begins.
        player.ScenesSeen.Clear();
        scenario.Service.RoomServer.AnnounceMaintenance();
        player.WaitForScene(LoginScene);

        // The game has restarted, because it has shown its first scene again.
        Assert.Contains(KQ_ResMGR.StartScene, player.ScenesSeen);

        // After the restart, the player signs in again, and can play.
        player.WaitForSignIn().ArriveInTown();
    }

    [Fact]
    public void An_account_deletion_can_be_retried_even_if_the_first_attempt_has_deleted_the_account()
    {
        var player = scenario.StartGame().SignIn("Aldric").CreateHero("burster");
        long deletedAccount = player.Account.a_lSerialNO;

        // The service deletes the account, but the game gets no reply, not even when it repeats the request by itself.
        scenario.Faults.Fail(KQ_API.kq_delete_account, Fault.Lost, times: 2);
        player.Account.Start(player.Account.DoAPI_DELETE_ACCOUNT());

        // The player agrees to retry. Then the game signs out.
        player.AcceptQuestionsUntil(() => Scenes.Current == LoginScene);

        // The nickname is free again, and now belongs to a new account without a hero.
        player.SignIn("Aldric").SelectHero("burster");
        Assert.Equal("Aldric", player.TextOf("nickname"));
        Assert.NotEqual(deletedAccount, player.Account.a_lSerialNO);
        Assert.Equal("Create", player.TextOf("start"));
    }

    [Fact]
    public void A_failed_sign_out_after_an_account_deletion_can_only_be_retried()
    {
        var player = scenario.StartGame().SignIn().CreateHero("burster");

        // The account is deleted, but the game fails to sign out.
        scenario.Faults.Fail(SignInCalls.Leave, Fault.Refused);
        player.Account.Start(player.Account.DoAPI_DELETE_ACCOUNT());
        player.WaitForMessageBox("text_key_ui_logout_error");

        // The message can't be closed, because there is no account to which the player could return.
        player.Press(Key.Escape);
        player.Wait(0.5f);
        Assert.False(player.CanTap(Localization.Get("text_key_ui_cancel")));

        player.TapButton("text_key_ui_popup_retry");
        player.WaitForScene(LoginScene);
    }

    /// <summary>
    /// If the player ignores an error during the deletion, the game can't know whether the account still exists.
    /// </summary>
    [Theory]
    [InlineData(Fault.Lost, "Create")] // The account is deleted, so the player has to create a new hero.
    [InlineData(Fault.Refused, "Play")] // The account and its hero still exist.
    public void The_next_sign_in_shows_whether_an_account_deletion_has_succeeded(Fault fault, string startButton)
    {
        var player = scenario.StartGame().SignIn().CreateHero("burster");

        // The game repeats a failed request once by itself. So it takes two failures until the player sees an error.
        scenario.Faults.Fail(KQ_API.kq_delete_account, fault, times: 2);
        player.Account.Start(player.Account.DoAPI_DELETE_ACCOUNT());
        player.TapButton("text_key_ui_ignore");

        player.WaitForScene(LoginScene).SignIn().SelectHero("burster");
        Assert.Equal(startButton, player.TextOf("start"));

        // The game knows the state of the account now, so it doesn't need to load it again.
        Assert.True(player.Account.IsSyncAPI());
    }

    private static void ChooseSecondServer(Player player)
    {
        player.WaitForMessageBox("text_key_ui_login_init");
        player.Picture("title");
        player.TapButton("text_key_ui_continue");
        player.WaitFor(() => player.CanTap("chosenServer"));
        player.Picture("sign_in");
        player.Tap("chosenServer");
        player.Picture("servers");
        player.WaitAndTap(SecondServer);
    }

    /// <summary>Starts a second device, and chooses Aldric from the list of all players.</summary>
    private Player ChooseAldricOnSecondDevice()
    {
        var second = scenario.StartGame("second");
        second.TapButton("text_key_ui_continue");
        second.WaitForText("Who's playing?");

        // Aldric is playing on the first device, so the game suggests a new player instead.
        second.Press(Key.Tab);
        Assert.Equal("newPlayer", second.FocusedControl?.Name);

        second.WaitAndTap("Aldric");
        return second;
    }

    /// <summary>Signs in a player whose nickname the game must already know.</summary>
    private static void SignInWithoutNickname(Player player)
    {
        player.SignIn("unasked");
        Assert.NotEqual("unasked", player.Account.a_strNickName);
    }

    private static void AssertNewAccountIsComplete(Player player)
    {
        const int Saber = 2;
        Assert.Equal("02", player.Account.a_strGameDB);
        Assert.True(player.Account.a_lAdventurePoint > 0);
        var hero = player.Account.GetCharDB(btSlot: 1)!;
        Assert.Equal(Saber, hero.a_vClassData!.a_iID);
        Assert.True(hero.a_lSerialNO > 0);
        Assert.NotNull(hero.a_vAncientForce);
        Assert.True(hero.a_iInvenNextCount > 0);
        Assert.NotNull(hero.GetSKILL(KQ_SkillSLOT.basic_attack));

        // All slots have gear.
        Assert.Equal(10, hero.a_vGEARs.Count(gear => gear != null));
    }

    private static void SignOut(Player player)
    {
        player.WaitAndTap("signOut");
        player.TapButton("text_key_ui_ok");
        player.WaitForMessageBox("text_key_ui_login_init");
        player.TapButton("text_key_ui_continue");
    }

    /// <summary>Describes the account with its heroes, items and skills, to compare it later.</summary>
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
