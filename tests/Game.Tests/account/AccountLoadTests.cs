using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;

namespace Orvane.Game.Tests;

/// <summary>Tests how the account is loaded when a player signs in. That takes about ten web calls.</summary>
public sealed class AccountLoadTests : IDisposable
{
    private const string AskForNickname = "text_key_ui_newid_msg";

    // The service knows no nickname yet, so it must be a new player.
    private static readonly string NoNickname = Reply("Result=1", "ID=4, RegionNameKey=north");

    private readonly AccountClient client = new(loaded: false);

    /// <summary>Calls that the game needs, with replies that it cannot use.</summary>
    public static TheoryData<KQ_API, string> UselessReplies =>
        new()
        {
            { kq_login, Reply("Game DB=7, Serial No=0") }, // The number of the account is missing.
            { kq_load_acc, Reply("") }, // The only table is empty.
            { kq_load_data, Reply("Table Type=10", "") }, // There is no table of this type.
            { kq_load_data, Reply("Table Type=2", "", "Table Type=3") }, // The heroes are missing.
            { kq_guild_load, Lost },
            { kq_load_shop, Reply("Result=0") }, // The products are missing.
        };

    private KQ_AccountCtrl Account => client.Account;

    public void Dispose() => client.Dispose();

    [Fact]
    public void Loading_an_account_sends_its_calls_in_order()
    {
        client.Run(Account.Load(client.Completion));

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

        // This name is in the usual reply of the test service.
        Assert.Equal("Aldric", Account.a_strNickName);
        // The callback has run once.
        Assert.Equal(1, client.Completions);
    }

    [Fact]
    public void The_login_escapes_the_id_of_the_account()
    {
        Account.a_strAccountID = "a&b";

        client.Run(Account.Load(onFinish: null));

        // An "&" would begin the next parameter, so it is sent as "%26".
        Assert.Equal("kq_login.html?strAccID=a%26b&btAccType=0&strDeviceID=android", client.Requests[0]);
    }

    [Theory]
    [InlineData(7, "07")]
    [InlineData(200, "200")]
    public void Later_calls_name_the_database_of_the_account_with_at_least_two_digits(int database, string token)
    {
        client.Plan(kq_login, Reply($"Serial No=5, Game DB={database}"));

        client.Run(Account.Load(onFinish: null));

        // The parameter TOKEN names the database.
        Assert.Contains($"kq_load_data.html?TOKEN={token}&lAccNo=5", client.Requests);
    }

    [Theory]
    [InlineData(7, true)] // This is the eighth day, because the first one counts as 0.
    [InlineData(8, false)]
    public void Players_are_newcomers_for_the_first_eight_days(int daysSinceCreation, bool isNewcomer)
    {
        client.Plan(kq_login, Reply($"Serial No=5, Game DB=7, PassDays={daysSinceCreation}"));

        client.Run(Account.Load(onFinish: null));

        Assert.Equal(isNewcomer, KQ_AccountCtrl.IsNewbie);
    }

    [Theory]
    [InlineData(1, true)]
    [InlineData(2, false)]
    public void Only_the_value_1_marks_a_VIP(int value, bool isVip)
    {
        client.Plan(kq_login, Reply($"Serial No=5, Game DB=7, VIP={value}"));

        client.Run(Account.Load(onFinish: null));

        Assert.Equal(isVip, Account.a_bVIP);
    }

    [Theory]
    [MemberData(nameof(UselessReplies))]
    public void Retry_repeats_the_call_that_has_failed_and_continues_from_there(KQ_API call, string reply)
    {
        // The game cannot use this reply, so it asks the player whether to retry.
        client.Plan(call, reply);

        var load = client.Begin(Account.Load(client.Completion));

        // The first call after the retry is the same one again.
        Assert.Equal($"{call}", RetryAndReturnNextCall(load));
    }

    [Fact]
    public void Retry_sends_the_nickname_again_if_the_service_could_not_save_it()
    {
        const int NotSaved = -2;
        // The player has no nickname yet and enters one, but the service fails to save it.
        client.Plan(kq_load_nick, NoNickname);
        client.Plan(kq_save_nick, Reply($"Result={NotSaved}"));

        var load = client.Begin(Account.Load(client.Completion));
        EnterNickname(AskForNickname, "Aldric");

        Assert.Equal("kq_save_nick", RetryAndReturnNextCall(load));
    }

    [Fact]
    public void Retry_begins_with_the_login_if_the_reply_to_the_nickname_has_no_result()
    {
        // The player has no nickname yet, and enters one.
        client.Plan(kq_load_nick, NoNickname);

        // Without a result, the game assumes that the player is no longer logged in.
        client.Plan(kq_save_nick, Reply(""));

        var load = client.Begin(Account.Load(client.Completion));
        EnterNickname(AskForNickname, "Aldric");

        Assert.Equal("kq_login", RetryAndReturnNextCall(load));
    }

    [Theory]
    [InlineData(-1, "kq_load_acc")] // The service does not find the account.
    [InlineData(-2, "kq_chg_device")] // The service could not save the new device.
    public void A_player_can_retry_to_take_the_account_over_from_another_device(int resultCode, string nextCall)
    {
        // The account was played on another device. The player wants to continue here, but that fails.
        client.Plan(kq_load_acc, Reply("Device ID=other"));
        client.Plan(kq_chg_device, Reply($"Result={resultCode}"));

        var load = client.Begin(Account.Load(client.Completion));
        // This sends kq_chg_device, which reports the new device.
        client.TapButton("text_key_ui_continue");

        // The retry begins with the step that has to be repeated.
        Assert.Equal(nextCall, RetryAndReturnNextCall(load));
    }

    [Fact]
    public void New_players_enter_a_nickname_until_the_service_accepts_it()
    {
        const int NotAllowed = -4;
        const int Taken = -3;
        // The player has no nickname yet. The service refuses the first two that they enter.
        client.Plan(kq_load_nick, NoNickname);
        client.Plan(kq_save_nick, Reply($"Result={NotAllowed}"));
        client.Plan(kq_save_nick, Reply($"Result={Taken}"));

        var load = client.Begin(Account.Load(onFinish: null));
        // Each question has another text, which says what was wrong with the name before.
        EnterNickname(AskForNickname, "a&b c");
        EnterNickname("text_key_ui_filter_nick_msg", "Taken");
        EnterNickname("text_key_ui_retry_nick_msg", "용사");
        client.Finish(load);

        // This is the first name, after two other calls. Its special letters are escaped.
        Assert.Equal("kq_save_nick.html?lAccNo=5&strNickName=a%26b%20c", client.Requests[2]);
        Assert.Equal("용사", Account.a_strNickName);

        // The reply that said that there is no nickname also contained the guild region 4.
        Assert.Equal(4, KQ_GuildChartDataMgr.a_lstGuildRegionData.Single().a_iID);
    }

    [Theory]
    [InlineData("", "text_key_error_maintenance")] // The reply is empty.
    [InlineData("Game DB=0", "text_key_error_maintenance")] // The service is in maintenance.
    [InlineData("Game DB=255", "text_key_bad_user")] // The account is blocked.
    [InlineData("Game DB=1", ConnectionError)] // The number of the account is missing.
    public void Players_see_why_they_cannot_log_in_until_they_leave_the_screen(string login, string message)
    {
        client.Plan(kq_login, Reply(login));
        var load = client.Begin(Account.Load(client.Completion));
        client.WaitForBox(message);

        // The player leaves the screen. That ends the load, and no further call was sent.
        client.ChangeScene();
        client.Finish(load);

        Assert.Equal(["kq_login"], client.Calls);
        Assert.Equal(0, client.Completions);

        // No request is running any more, but the account was not loaded, so it cannot be used.
        Assert.False(Account.a_bDBSync);
        Assert.False(Account.m_bAPIProcess);
    }

    [Theory]
    [InlineData(kq_guild_load)]
    [InlineData(kq_load_mail)]
    [InlineData(kq_load_costume)]
    [InlineData(kq_beforehand_load_firend)]
    public void The_load_continues_after_the_player_ignores_the_failure_of_a_less_important_call(KQ_API call)
    {
        // This call gets no reply, and the player does not want to repeat it.
        client.Plan(call, Lost);
        var load = client.Begin(Account.Load(client.Completion));

        client.TapButton(Ignore);
        client.Finish(load);

        // This is the last call of each load. After it, the player can use the account.
        Assert.Equal("kq_load_chat_group", client.Calls.Last());
        Assert.Equal(1, client.Completions);
        Assert.True(Account.IsSyncAPI());
    }

    [Fact]
    public void A_load_waits_until_the_player_has_answered_the_question_about_the_one_before()
    {
        // The mail does not arrive, so the game asks whether to retry. Until then, the chat must wait.
        client.Plan(kq_load_mail, Lost);
        var mail = client.Begin(Account.DoAPI_LOAD_MAIL(client.Completion));
        var chat = client.Begin(Account.DoAPI_LOAD_CHAT_GROUP(client.Completion));
        client.WaitForBox(ConnectionError);
        client.Step(5);
        Assert.False(chat.IsDone);

        // The wait popup would cover the question.
        Assert.False(client.ShowsWaitPopup);

        client.TapButton(Retry);
        client.WaitFor(() => mail.IsDone && chat.IsDone);

        // The game has repeated the lost call once before it asked the player.
        Assert.Equal(["kq_load_mail", "kq_load_mail", "kq_load_mail", "kq_load_chat_group"], client.Calls);
        Assert.Equal(2, client.Completions);
    }

    [Fact]
    public void The_guild_is_loaded_with_the_account()
    {
        // The reply has a table about the member, one about the guild, and one with the skills of the guild.
        const int Guild = 3;
        client.Plan(
            kq_guild_load,
            Reply($"GuildNo={Guild}, My Grade=200", "Name=Wardens, Terri2=4", "SkillID=2, Level=6")
        );

        client.Run(Account.Load(onFinish: null));

        var guild = Account.a_vGuild!;
        Assert.Equal("Wardens", guild.a_strGuildName);

        // This is the second territory that the guild wants to attack.
        Assert.Equal(4, guild.a_iTargetTerritory[1]);
        Assert.Equal(6, guild.a_vSKILLs[0].a_btLevel);

        // The player is also in the chat of the guild.
        var guildChat = KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.CHAT_GUILD)!;
        Assert.Equal(Guild, guildChat.a_iGroupID);
    }

    [Fact]
    public void Shop_products_are_loaded_with_what_the_player_has_bought_today_and_with_their_limit()
    {
        // The limit belongs to the product with the same tab and group. The tab 2 sells upgrade stones.
        string products = "ID=8, TabIndex=2, GambleGroupID=3";
        string purchases = "ID=8, DailyBuyCount=2";
        string limits = "TabIndex=2, GambleGroupID=3, CountMAX=9";
        client.Plan(kq_load_shop, Reply("Result=0", products, purchases, limits));

        client.Run(Account.Load(onFinish: null));

        var product = KQ_ShopMGR.a_inst.a_dicShop[KQ_ShopTabType.upgrade_stone].Single();
        Assert.Equal(2, product.a_iDailyBuyCount);
        Assert.Equal(9, product.a_vShopData.a_iCountMAX);
    }

    [Fact]
    public void Mail_that_expires_is_listed_before_mail_that_does_not()
    {
        client.Plan(kq_load_mail, Reply("Result=0", "GUID=1; GUID=2, Expire Time=2031-01-01 00:00:00"));

        client.Run(Account.Load(onFinish: null));

        Assert.Equal([2, 1], KQ_MailMGR.a_inst.a_vMail.Select(mail => mail.a_lGUID));
    }

    [Fact]
    public void A_chat_with_another_player_is_loaded_only_once()
    {
        // The reply contains the chat with player 9 twice. The first row counts.
        client.Plan(kq_load_chat_group, Reply("TargetNo=9, Name=Kestrel; TargetNo=9, Name=Again"));

        client.Run(Account.Load(onFinish: null));

        Assert.Equal("Kestrel", KQ_ChattingMGR.a_inst.a_dicWHISPERROOMs[9].a_strFinalNickName);
    }

    [Fact]
    public void Nothing_of_the_previous_account_is_left_when_another_player_signs_in()
    {
        // The first player has gold, a hero, a guild and a mail.
        client.Plan(kq_guild_load, Reply("GuildNo=3, My Grade=200", "Name=Wardens", ""));
        client.Plan(kq_load_mail, Reply("Result=0", "GUID=1"));
        client.Run(Account.Load(onFinish: null));
        client.Requests.Clear();

        // The replies for the second player contain nothing of that.
        client.Plan(kq_login, Reply("Game DB=7, Serial No=6"));
        client.Plan(kq_load_data, Reply());
        client.Plan(kq_guild_load, Reply());
        client.Plan(kq_load_mail, Reply("Result=-1"));
        client.Run(Account.Load(onFinish: null));

        Assert.Equal(0, Account.a_lGold);
        Assert.Empty(Account.Heroes);
        Assert.Equal(0, Account.a_vGuildPersonalInfo.a_iGuildNo);
        Assert.False(KQ_MailMGR.a_inst.a_bNewMail);

        // Without a hero, nobody can have friends.
        Assert.DoesNotContain("kq_beforehand_load_firend", client.Calls);
    }

    private void EnterNickname(string question, string nickname)
    {
        client.WaitForBox(question);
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
        client.WaitForBox(ConnectionError);
        int callsBefore = client.Requests.Count;
        client.TapButton(Retry);
        client.Finish(load);
        Assert.Equal(1, client.Completions);
        return client.Calls.ElementAt(callsBefore);
    }
}
