using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;

namespace Orvane.Game.Tests;

/// <summary>Tests how the account is loaded when a player signs in. That takes about ten web calls.</summary>
public sealed class AccountLoadTests : IDisposable
{
    private const string AskForNickname = "text_key_ui_newid_msg";

    // The service knows no nickname yet, so it must be a new player.
    private static readonly string NoNickname = Reply("Result=1", "");

    private readonly AccountClient client = new(loaded: false);

    /// <summary>Calls that the game needs, with replies that it cannot use.</summary>
    public static TheoryData<KQ_API, string> CallsWithUselessReplies =>
        new()
        {
            { kq_login, Reply("Game DB=7, Serial No=0") }, // The number of the account is missing.
            { kq_load_acc, Reply("") }, // The only table is empty.
            { kq_load_data, Reply("Table Type=10", "") }, // There is no table of this type.
            { kq_load_data, Reply("Table Type=2", "", "Table Type=3") }, // The heroes are missing.
            { kq_guild_load, NoReply },
            { kq_load_shop, Reply("Result=0") }, // The products are missing.
        };

    private KQ_AccountCtrl Account => client.Account;

    public void Dispose() => client.Dispose();

    /// <summary>Later calls need what earlier ones have loaded, such as the number of the account.</summary>
    [Fact]
    public void Loading_an_account_sends_its_calls_in_order()
    {
        client.Run(Account.Load(onFinish: null));

        Assert.Equal(
            [
                "kq_login",
                "kq_load_nick",
                "kq_load_acc",
                "kq_load_data",
                "kq_guild_load",
                "kq_load_shop",
                "kq_load_mail",
                "kq_load_costume",
                "kq_beforehand_load_firend",
                "kq_load_chat_group",
            ],
            client.Calls
        );
    }

    [Fact]
    public void After_a_load_the_account_has_its_nickname_and_the_callback_has_run_once()
    {
        client.PlanReply(kq_load_nick, Reply("Result=0, Nick Name=Aldric"));

        client.Run(Account.Load(client.CountedCallback));

        Assert.Equal("Aldric", Account.a_strNickName);
        Assert.Equal(1, client.CallbackRuns);
    }

    [Fact]
    public void The_login_escapes_the_id_of_the_account()
    {
        Account.a_strAccountID = "a&b";

        client.Run(Account.Load(onFinish: null));

        // An "&" would begin the next parameter, so it is sent as "%26".
        Assert.Equal("kq_login.html?strAccID=a%26b&btAccType=0&strDeviceID=android", client.Requests[0]);
    }

    /// <summary>
    /// The service has several databases. The reply to the login says which one has the account, and most later calls
    /// repeat that as their "TOKEN".
    /// </summary>
    [Theory]
    [InlineData(7, "07")]
    [InlineData(200, "200")]
    public void Calls_after_the_login_name_the_database_with_at_least_two_digits(int database, string token)
    {
        client.PlanReply(kq_login, Reply($"Serial No=5, Game DB={database}"));

        client.Run(Account.Load(onFinish: null));

        Assert.Contains($"kq_load_data.html?TOKEN={token}&lAccNo=5", client.Requests);
    }

    [Theory]
    [InlineData(7, true)] // This is the eighth day, because the first one counts as 0.
    [InlineData(8, false)]
    public void Players_are_newcomers_for_the_first_eight_days(int daysSinceCreation, bool isNewcomer)
    {
        client.PlanReply(kq_login, Reply($"Serial No=5, Game DB=7, PassDays={daysSinceCreation}"));

        client.Run(Account.Load(onFinish: null));

        Assert.Equal(isNewcomer, KQ_AccountCtrl.IsNewbie);
    }

    /// <summary>The service sends numbers instead of yes and no. Only 1 means yes.</summary>
    [Theory]
    [InlineData(1, true)]
    [InlineData(2, false)]
    public void Only_the_value_1_marks_a_VIP(int value, bool isVip)
    {
        client.PlanReply(kq_login, Reply($"Serial No=5, Game DB=7, VIP={value}"));

        client.Run(Account.Load(onFinish: null));

        Assert.Equal(isVip, Account.a_bVIP);
    }

    [Theory]
    [MemberData(nameof(CallsWithUselessReplies))]
    public void Retry_continues_a_load_with_the_call_that_has_failed(KQ_API call, string uselessReply)
    {
        // The reply lacks something that the game needs, so the game asks the player whether to retry.
        client.PlanReply(call, uselessReply);
        var load = client.StartCoroutine(Account.Load(client.CountedCallback));

        string callAfterRetry = RetryAndReturnNextCall(load);

        Assert.Equal($"{call}", callAfterRetry);
    }

    [Fact]
    public void Retry_sends_the_nickname_again_if_the_service_could_not_save_it()
    {
        const int NotSaved = -2;
        // The player has no nickname yet and enters one, but the service fails to save it.
        client.PlanReply(kq_load_nick, NoNickname);
        client.PlanReply(kq_save_nick, Reply($"Result={NotSaved}"));

        var load = client.StartCoroutine(Account.Load(client.CountedCallback));
        EnterNickname(AskForNickname, "Aldric");

        Assert.Equal("kq_save_nick", RetryAndReturnNextCall(load));
    }

    [Fact]
    public void Retry_begins_with_the_login_if_the_reply_to_the_nickname_has_no_result()
    {
        // The player has no nickname yet, and enters one.
        client.PlanReply(kq_load_nick, NoNickname);

        // Without a result, the game assumes that the player is no longer logged in.
        client.PlanReply(kq_save_nick, Reply(""));

        var load = client.StartCoroutine(Account.Load(client.CountedCallback));
        EnterNickname(AskForNickname, "Aldric");

        Assert.Equal("kq_login", RetryAndReturnNextCall(load));
    }

    /// <summary>The account was played on another device, and the player wants to continue on this one.</summary>
    [Theory]
    // The service does not know the account, so Retry begins with loading the account again.
    [InlineData(-1, "kq_load_acc")]
    // The service could not save the new device, so Retry only sends the device again.
    [InlineData(-2, "kq_chg_device")]
    public void A_player_can_retry_to_take_the_account_over_from_another_device(int resultCode, string callAfterRetry)
    {
        client.PlanReply(kq_load_acc, Reply("Device ID=other"));
        client.PlanReply(kq_chg_device, Reply($"Result={resultCode}"));

        // The game asks whether to continue here. The answer sends kq_chg_device, which fails.
        var load = client.StartCoroutine(Account.Load(client.CountedCallback));
        client.TapButton("text_key_ui_continue");

        Assert.Equal(callAfterRetry, RetryAndReturnNextCall(load));
    }

    [Fact]
    public void New_players_enter_a_nickname_until_the_service_accepts_it()
    {
        const int NotAllowed = -4;
        const int Taken = -3;
        // The service refuses the first two nicknames.
        client.PlanReply(kq_load_nick, NoNickname);
        client.PlanReply(kq_save_nick, Reply($"Result={NotAllowed}"));
        client.PlanReply(kq_save_nick, Reply($"Result={Taken}"));

        // Each question has another text, which says what was wrong with the name before.
        var load = client.StartCoroutine(Account.Load(onFinish: null));
        EnterNickname(AskForNickname, "Admin");
        EnterNickname("text_key_ui_filter_nick_msg", "Kestrel");
        EnterNickname("text_key_ui_retry_nick_msg", "Aldric");
        client.WaitForEndOf(load);

        Assert.Equal("Aldric", Account.a_strNickName);
    }

    [Fact]
    public void A_new_nickname_can_contain_any_letters_and_signs()
    {
        client.PlanReply(kq_load_nick, NoNickname);

        var load = client.StartCoroutine(Account.Load(onFinish: null));
        EnterNickname(AskForNickname, "용 &b");
        client.WaitForEndOf(load);

        Assert.Equal("용 &b", Account.a_strNickName);

        // In the address of the web call, all of them are escaped. "%EC%9A%A9" is the Korean letter.
        Assert.Contains("kq_save_nick.html?lAccNo=5&strNickName=%EC%9A%A9%20%26b", client.Requests);
    }

    [Fact]
    public void The_regions_for_guilds_are_loaded_before_a_new_player_enters_a_nickname()
    {
        // The service knows no nickname, but its reply also contains a region. No other reply contains the regions, so
        // the game must read them now.
        client.PlanReply(kq_load_nick, Reply("Result=1", "ID=4, RegionNameKey=north"));

        client.StartCoroutine(Account.Load(onFinish: null));
        client.WaitForMessageBox(AskForNickname);

        Assert.Equal(4, KQ_GuildChartDataMgr.a_lstGuildRegionData.Single().a_iID);
    }

    [Theory]
    [InlineData("", "text_key_error_maintenance")] // The reply is empty.
    [InlineData("Game DB=0", "text_key_error_maintenance")] // The service is in maintenance.
    [InlineData("Game DB=255", "text_key_bad_user")] // The account is blocked.
    [InlineData("Game DB=1", ConnectionError)] // The number of the account is missing.
    public void Players_who_cannot_log_in_see_why_and_nothing_is_loaded(string replyToLogin, string message)
    {
        client.PlanReply(kq_login, Reply(replyToLogin));

        var load = client.StartCoroutine(Account.Load(client.CountedCallback));
        client.WaitForMessageBox(message);

        // The load ends when the player leaves the screen.
        client.ChangeScene();
        client.WaitForEndOf(load);

        // There was no call after the login, and the account does not count as loaded.
        Assert.Equal(["kq_login"], client.Calls);
        Assert.Equal(0, client.CallbackRuns);
        Assert.False(Account.a_bDBSync);

        // The game could log in again now, because no request is running any more.
        Assert.False(Account.m_bAPIProcess);
    }

    [Theory]
    // The player can also play without their guild, mail, costumes and friends.
    [InlineData(kq_guild_load)]
    [InlineData(kq_load_mail)]
    [InlineData(kq_load_costume)]
    [InlineData(kq_beforehand_load_firend)]
    public void The_load_continues_if_the_player_ignores_the_failure_of_a_call_that_is_not_necessary(KQ_API call)
    {
        // There is no reply, so the game asks the player whether to retry.
        client.PlanReply(call, NoReply);
        var load = client.StartCoroutine(Account.Load(client.CountedCallback));

        client.TapButton(Ignore);
        client.WaitForEndOf(load);

        // The load has gone on to its last call, and the player can use the account.
        Assert.Equal("kq_load_chat_group", client.Calls.Last());
        Assert.Equal(1, client.CallbackRuns);
        Assert.True(Account.IsSyncAPI());
    }

    [Fact]
    public void While_the_game_asks_whether_to_retry_a_load_the_next_one_waits()
    {
        // The mail does not arrive, so the game asks whether to retry.
        client.PlanReply(kq_load_mail, NoReply);
        var loadOfMail = client.StartCoroutine(Account.DoAPI_LOAD_MAIL(client.CountedCallback));
        var loadOfChat = client.StartCoroutine(Account.DoAPI_LOAD_CHAT_GROUP(client.CountedCallback));
        client.WaitForMessageBox(ConnectionError);
        client.Step(5);
        Assert.DoesNotContain("kq_load_chat_group", client.Calls);

        client.TapButton(Retry);
        client.WaitFor(() => loadOfMail.IsDone && loadOfChat.IsDone);

        // The game sends a lost call twice before it asks the player. The third call is the retry.
        Assert.Equal(["kq_load_mail", "kq_load_mail", "kq_load_mail", "kq_load_chat_group"], client.Calls);
        Assert.Equal(2, client.CallbackRuns);
    }

    /// <summary>A load shows a wait popup, which covers the screen. It would also cover the question.</summary>
    [Fact]
    public void While_the_game_asks_whether_to_retry_a_load_no_wait_popup_is_shown()
    {
        // The mail does not arrive, and the load of the chat waits for that of the mail.
        client.PlanReply(kq_load_mail, NoReply);
        client.StartCoroutine(Account.DoAPI_LOAD_MAIL(client.CountedCallback));
        client.StartCoroutine(Account.DoAPI_LOAD_CHAT_GROUP(client.CountedCallback));

        client.WaitForMessageBox(ConnectionError);
        client.Step(5);

        Assert.False(client.ShowsWaitPopup);
    }

    [Fact]
    public void The_guild_is_loaded_with_the_account()
    {
        string member = "GuildNo=3, My Grade=200";
        string guildOfMember = "Name=Wardens, Terri1=7, Terri2=4";
        string skills = "SkillID=2, Level=6";
        client.PlanReply(kq_guild_load, Reply(member, guildOfMember, skills));

        client.Run(Account.Load(onFinish: null));

        var guild = Account.a_vGuild!;
        Assert.Equal("Wardens", guild.a_strGuildName);
        Assert.Equal(6, guild.a_vSKILLs[0].a_btLevel);

        // These are the territories that the guild wants to attack.
        Assert.Equal([7, 4], guild.a_iTargetTerritory);
    }

    [Fact]
    public void A_player_with_a_guild_is_in_its_chat_when_the_account_is_loaded()
    {
        const int Guild = 3;
        client.PlanReply(kq_guild_load, Reply($"GuildNo={Guild}, My Grade=200", "Name=Wardens", ""));

        client.Run(Account.Load(onFinish: null));

        var guildChat = KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.CHAT_GUILD)!;
        Assert.Equal(Guild, guildChat.a_iGroupID);
    }

    [Fact]
    public void Shop_products_are_loaded_with_the_number_of_purchases_today()
    {
        const int UpgradeStones = 2;
        string products = $"ID=8, TabIndex={UpgradeStones}";
        string purchases = "ID=8, DailyBuyCount=3";
        client.PlanReply(kq_load_shop, Reply("Result=0", products, purchases));

        client.Run(Account.Load(onFinish: null));

        var product = KQ_ShopMGR.a_inst.a_dicShop[KQ_ShopTabType.upgrade_stone].Single();
        Assert.Equal(3, product.a_iDailyBuyCount);
    }

    /// <summary>Some products contain a random amount of something.</summary>
    [Fact]
    public void Shop_products_with_a_random_amount_are_loaded_with_the_largest_possible_amount()
    {
        // The amounts have no product ID. They belong to all products with the same tab and group.
        const int UpgradeStones = 2;
        string products = $"ID=8, TabIndex={UpgradeStones}, GambleGroupID=3";
        string purchases = "";
        string amounts = $"TabIndex={UpgradeStones}, GambleGroupID=3, CountMAX=9";
        client.PlanReply(kq_load_shop, Reply("Result=0", products, purchases, amounts));

        client.Run(Account.Load(onFinish: null));

        var product = KQ_ShopMGR.a_inst.a_dicShop[KQ_ShopTabType.upgrade_stone].Single();
        Assert.Equal(9, product.a_vShopData.a_iCountMAX);
    }

    [Fact]
    public void Mail_that_expires_is_listed_before_mail_that_does_not()
    {
        client.PlanReply(kq_load_mail, Reply("Result=0", "GUID=1; GUID=2, Expire Time=2031-01-01 00:00:00"));

        client.Run(Account.Load(onFinish: null));

        Assert.Equal([2, 1], KQ_MailMGR.a_inst.a_vMail.Select(mail => mail.a_lGUID));
    }

    [Fact]
    public void A_chat_with_another_player_is_loaded_only_once()
    {
        // The reply contains the chat with player 9 twice. The first row counts.
        client.PlanReply(kq_load_chat_group, Reply("TargetNo=9, Name=Kestrel; TargetNo=9, Name=Again"));

        client.Run(Account.Load(onFinish: null));

        Assert.Equal("Kestrel", KQ_ChattingMGR.a_inst.a_dicWHISPERROOMs[9].a_strFinalNickName);
    }

    [Fact]
    public void Nothing_of_the_previous_account_is_left_when_another_player_signs_in()
    {
        // The first player has gold, a hero, a guild and a mail.
        client.PlanReply(kq_guild_load, Reply("GuildNo=3, My Grade=200", "Name=Wardens", ""));
        client.PlanReply(kq_load_mail, Reply("Result=0", "GUID=1"));
        client.Run(Account.Load(onFinish: null));

        // The second player has nothing of that. Neither an empty reply nor one with the result -1 replaces anything,
        // so the game must clear the old values itself.
        client.PlanReply(kq_login, Reply("Game DB=7, Serial No=6"));
        client.PlanReply(kq_load_data, Reply());
        client.PlanReply(kq_guild_load, Reply());
        client.PlanReply(kq_load_mail, Reply("Result=-1"));
        client.Run(Account.Load(onFinish: null));

        Assert.Equal(0, Account.a_lGold);
        Assert.Empty(Account.Heroes);
        Assert.Equal(0, Account.a_vGuildPersonalInfo.a_iGuildNo);
        Assert.False(KQ_MailMGR.a_inst.a_bNewMail);
    }

    /// <summary>Without a hero, nobody can have friends.</summary>
    [Fact]
    public void The_friends_of_an_account_without_a_hero_are_not_loaded()
    {
        string noHeroes = Reply();
        client.PlanReply(kq_load_data, noHeroes);

        client.Run(Account.Load(onFinish: null));

        // The call is really spelt like this.
        Assert.DoesNotContain(nameof(kq_beforehand_load_firend), client.Calls);
    }

    private void EnterNickname(string question, string nickname)
    {
        client.WaitForMessageBox(question);
        client.Step();
        client.Type(nickname);
        client.TapButton("text_key_ui_ok");
    }

    /// <summary>
    /// Waits for the message about a failed call, retries, and checks that the load completes. Returns the name of the
    /// first call after the retry.
    /// </summary>
    private string RetryAndReturnNextCall(Coroutine load)
    {
        client.WaitForMessageBox(ConnectionError);
        int callsBefore = client.Requests.Count;
        client.TapButton(Retry);
        client.WaitForEndOf(load);
        Assert.Equal(1, client.CallbackRuns);
        return client.Calls.ElementAt(callsBefore);
    }
}
