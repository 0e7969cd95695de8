using Orvane.Game;
using Orvane.Peer;
using static P6NetCommon.GROUP_TYPE;

namespace Orvane.Service.Tests;

/// <summary>
/// Tests what reaches the players of a chat. For odin, they can send a message to all chat channels of their world.
/// Their games also announce there what they have found or achieved.
/// </summary>
public class ChatTests : RunningService
{
    private const int WorldMessagePrice = 50;

    /// <summary>With line breaks, a single message could fill the whole chat.</summary>
    [Fact]
    public void Chat_lines_lose_their_line_breaks()
    {
        var ada = EnterChannel(LogIn("Ada"));

        ada.Broadcast(new CC_CHAT { m_strMSG = "Good\nmorning" });

        Assert.Equal("Goodmorning", ada.ReceiveBroadcast<CC_CHAT>().m_strMSG);
    }

    [Fact]
    public void Chat_lines_end_after_eighty_letters()
    {
        var ada = EnterChannel(LogIn("Ada"));

        // The line break is removed first, so it does not count.
        ada.Broadcast(new CC_CHAT { m_strMSG = "\n" + new string('a', 99) });

        Assert.Equal(new string('a', 80), ada.ReceiveBroadcast<CC_CHAT>().m_strMSG);
    }

    [Fact]
    public void A_player_cannot_make_a_chat_line_look_like_an_announcement()
    {
        var ada = EnterChannel(LogIn("Ada"));

        ada.Broadcast(new CC_CHAT { m_strMSG = "Hello", m_eShowType = SHOW_TYPE.Announce });

        Assert.Equal(SHOW_TYPE.None, ada.ReceiveBroadcast<CC_CHAT>().m_eShowType);
    }

    [Fact]
    public void A_player_cannot_make_a_chat_line_look_like_one_from_another_chat()
    {
        var ada = EnterChannel(LogIn("Ada"));

        // Ada writes in the chat of a channel, but her game names the chat of a guild.
        ada.Broadcast(new CC_CHAT { m_strMSG = "Hello", m_eTYPE = CHAT_GUILD });

        Assert.Equal(CHAT_CHANNEL, ada.ReceiveBroadcast<CC_CHAT>().m_eTYPE);
    }

    [Fact]
    public void Players_can_write_at_most_five_lines_in_five_seconds()
    {
        var ada = EnterChannel(LogIn("Ada"));
        var bo = EnterChannel(LogIn("Bo"));

        for (int line = 1; line <= 6; line++)
            ada.Broadcast(new CC_CHAT { m_strMSG = "again" });

        // The service drops the sixth line, and sends Ada a message that says why.
        var lastMessageToAda = ada.ReadWaitingMessages()[^1];
        Assert.Equal(CS_PROTOCOL.CS_CHAT_ACK, lastMessageToAda);
        Assert.Equal(5, bo.ReadWaitingMessages().Count);

        // After five seconds, she can write again.
        Service.AdvanceClock(TimeSpan.FromSeconds(5));
        ada.Broadcast(new CC_CHAT { m_strMSG = "later" });
        Assert.Equal("later", bo.ReceiveBroadcast<CC_CHAT>().m_strMSG);
    }

    [Fact]
    public void A_modified_game_cannot_lower_the_price_of_a_world_message()
    {
        var ada = LogInWithHero("Ada", level: 30);

        Assert.Equal(ResultCode.Refused, PayForWorldMessage(ada, price: 1));
        Assert.Equal(ResultCode.Success, PayForWorldMessage(ada, WorldMessagePrice));
    }

    [Fact]
    public void A_world_message_reaches_all_channels_but_no_other_world()
    {
        var ada = LogInWithHero("Ada", level: 30);
        var adaInChat = EnterChannel(ada);
        var inOtherChannel = EnterChannel(LogIn("Bo"), channel: 7);
        var inOtherWorld = EnterChannel(LogIn("Flo", world: 2));

        PayForWorldMessage(ada);
        new CS_CHAT_REQ { strChat = "hello" }.Send(adaInChat);

        var message = inOtherChannel.Receive<CS_CHAT_ACK>();
        Assert.Equal("Ada", message.strName);
        Assert.Equal("hello", message.strChat);
        Assert.Empty(inOtherWorld.ReadWaitingMessages());
    }

    [Fact]
    public void Each_world_message_must_be_paid_for()
    {
        var ada = LogInWithHero("Ada", level: 30);
        var adaInChat = EnterChannel(ada);
        var inOtherChannel = EnterChannel(LogIn("Bo"), channel: 7);

        PayForWorldMessage(ada);
        new CS_CHAT_REQ { strChat = "paid" }.Send(adaInChat);
        new CS_CHAT_REQ { strChat = "not paid" }.Send(adaInChat);

        // Ada gets her own message, too. The second one reaches nobody.
        Assert.Single(adaInChat.ReadWaitingMessages());
        Assert.Equal("paid", inOtherChannel.Receive<CS_CHAT_ACK>().strChat);
        Assert.Empty(inOtherChannel.ReadWaitingMessages());
    }

    [Fact]
    public void A_player_cannot_make_a_world_message_look_like_an_announcement()
    {
        var ada = LogInWithHero("Ada", level: 30);
        var adaInChat = EnterChannel(ada);

        PayForWorldMessage(ada);
        new CS_CHAT_REQ { eShowType = SHOW_TYPE.Announce, strChat = "hello" }.Send(adaInChat);

        Assert.Equal(SHOW_TYPE.None, adaInChat.Receive<CS_CHAT_ACK>().eShowType);
    }

    [Fact]
    public void A_guild_message_is_free_and_reaches_only_guild_members()
    {
        var ada = LogIn("Ada");
        EnterGuildChat(ada, guild: 7);
        var guildmate = EnterGuildChat(LogIn("Bo"), guild: 7);

        // Ada also has a chat channel, in which she meets a stranger.
        var adaInChannel = EnterChannel(ada);
        var stranger = EnterChannel(LogIn("Cy"));

        // She has not paid for this message.
        const byte ForOwnGuild = 1;
        new CS_CHAT_REQ { btGuild = ForOwnGuild, strChat = "to arms" }.Send(adaInChannel);

        Assert.Equal("to arms", guildmate.Receive<CS_CHAT_ACK>().strChat);
        Assert.Empty(stranger.ReadWaitingMessages());
    }

    /// <summary>In the guild war, players can call their guild for help against an enemy team.</summary>
    [Fact]
    public void A_call_for_help_reaches_the_guild_with_the_name_of_the_enemy_team()
    {
        var ada = LogIn("Ada");
        var guildmate = EnterGuildChat(LogIn("Bo"), guild: 7);
        EnterGuildChat(ada, guild: 7);

        new CS_SHOWOFF
        {
            eShowType = SHOW_TYPE.Guild,
            btShowKind = (byte)SHOW_KIND.Guild_Help,
            strShowKey = "text_key_showoff_guild_help",
            strValue1 = "Team 3",
        }.Send(EnterChannel(ada));

        Assert.Equal("Team 3", guildmate.Receive<CS_SHOWOFF>().strValue1);
    }

    /// <summary>The highest grade of an item is 6.</summary>
    [Theory]
    [InlineData(5, false)]
    [InlineData(6, true)]
    public void Only_items_of_the_highest_grade_are_announced_in_all_channels(int grade, bool isForAllChannels)
    {
        var ada = EnterChannel(LogIn("Ada"));
        var inSameChannel = EnterChannel(LogIn("Bo"));
        var inOtherChannel = EnterChannel(LogIn("Cy"), channel: 2);

        AnnounceItem(ada, grade);

        // Players in the same channel always get the announcement, so wait for it.
        inSameChannel.Receive<CS_SHOWOFF>();
        Assert.Equal(isForAllChannels, inOtherChannel.ReadWaitingMessages().Contains(CS_PROTOCOL.CS_SHOWOFF));
    }

    [Fact]
    public void An_announcement_names_its_sender_even_if_the_game_names_another_player()
    {
        var ada = EnterChannel(LogIn("Ada"));

        AnnounceItem(ada, grade: 5, nickname: "Somebody else");

        Assert.Equal("Ada", ada.Receive<CS_SHOWOFF>().strName);
    }

    [Fact]
    public void Invented_announcements_reach_nobody()
    {
        var ada = EnterChannel(LogIn("Ada"));

        // The game should send the name of the item as a text key. Instead, it sends an advertisement.
        Announce(ada, SHOW_TYPE.Item, SHOW_KIND.Grade, "text_key_showoff_grade_6", subject: "cheap gold here");

        // Heroes can reach level 50, but items cannot.
        Announce(ada, SHOW_TYPE.Item, SHOW_KIND.Grade, "text_key_showoff_level_50", subject: "");

        // Only the service itself announces friend requests.
        Announce(ada, SHOW_TYPE.Friend, SHOW_KIND.FriendNotify, "text_key_showoff_friend_request", subject: "");

        Assert.Empty(ada.ReadWaitingMessages());
    }

    [Fact]
    public void Two_players_can_read_their_last_two_hundred_whispers_and_nobody_else_can()
    {
        var ada = LogIn("Ada");
        var bo = LogIn("Bo");
        var stranger = LogIn("Cy");
        var adaInChat = EnterChannel(ada);

        // The first five of these whispers will be forgotten.
        for (int count = 0; count < 205; count++)
            Whisper(adaInChat, bo.Account);

        Assert.Equal(200, CountWhispers(ada, partner: bo));
        Assert.Equal(200, CountWhispers(bo, partner: ada));
        Assert.Equal(0, CountWhispers(stranger, partner: ada));
    }

    [Fact]
    public void Whispers_to_oneself_or_to_nobody_are_not_stored()
    {
        const long NobodysAccount = 999;
        var ada = LogIn("Ada");
        var adaInChat = EnterChannel(ada);

        Whisper(adaInChat, ada.Account);
        Whisper(adaInChat, NobodysAccount);

        Assert.Equal(0, InService(() => Service.Db.QueryScalar<int>($"SELECT count(*) FROM whisper")));
    }

    [Fact]
    public void Whispers_are_not_new_for_a_player_who_has_the_conversation_open()
    {
        var ada = LogIn("Ada");
        var bo = LogIn("Bo");
        var adaInChat = EnterChannel(ada);
        var boInChat = EnterChannel(bo);
        Whisper(adaInChat, bo.Account);
        Assert.Equal(1, CountNewWhispers(bo));

        // Bo opens the conversation before the next whisper.
        new CS_WHISPERVIEW_REQ { lTargetID = ada.Account }.Send(boInChat);
        boInChat.ReadWaitingMessages();
        Whisper(adaInChat, bo.Account);
        Assert.Equal(0, CountNewWhispers(bo));

        static int CountNewWhispers(BarePlayer player)
        {
            var conversations = player.Call(KQ_API.kq_load_chat_group, 1, player.Account).Rows("table0");
            return KQ_JSONCtrl.GetINT(Assert.Single(conversations), "New");
        }
    }

    [Fact]
    public void A_player_who_deletes_a_conversation_does_not_delete_it_for_the_other()
    {
        var ada = LogIn("Ada");
        var bo = LogIn("Bo");
        var adaInChat = EnterChannel(ada);
        var boInChat = EnterChannel(bo);
        Whisper(adaInChat, bo.Account);
        Whisper(adaInChat, bo.Account);

        // Bo deletes the two whispers, and then gets another one.
        new CS_WHISPERDEL_REQ { lTarget = ada.Account }.Send(boInChat);
        boInChat.ReadWaitingMessages();
        Whisper(adaInChat, bo.Account);

        Assert.Equal(3, CountWhispers(ada, partner: bo));
        Assert.Equal(1, CountWhispers(bo, partner: ada));
    }

    /// <summary>When a player gets a mail, a notice tells the game to mark the mail button.</summary>
    [Fact]
    public void Many_new_mails_cause_only_one_notice_which_waits_until_the_player_enters_the_chat()
    {
        // The same message brings news of friends and of mail.
        const CS_PROTOCOL MailNotice = CS_PROTOCOL.CS_FRIEND_ACK;
        var ada = LogIn("Ada");
        InService(() =>
        {
            var ledger = new Ledger(Service, ada.Account, "test");
            for (int count = 0; count < 300; count++)
                ledger.SendMailAndNotify(new Mail("text_key_mail_gift", KQ_ResourceType.gold, 1));
        });

        var messages = EnterChannel(ada).ReadWaitingMessages();

        Assert.Equal([MailNotice], messages);
    }

    private static BareSession EnterChannel(BarePlayer player, int channel = 1) =>
        player.EnterRoom(login =>
        {
            login.eType = CHAT_CHANNEL;
            login.nGroupID = channel;
        });

    private BareSession EnterGuildChat(BarePlayer player, int guild)
    {
        InService(() => RoomPass.SetGuild(Service.Db, player.Account, guild));
        return player.EnterRoom(login =>
        {
            login.eType = CHAT_GUILD;
            login.nGroupID = guild;
        });
    }

    /// <summary>Pays for a message to all channels, and returns the result code.</summary>
    private static int PayForWorldMessage(BarePlayer player, int price = WorldMessagePrice) =>
        BarePlayer.ResultOf(player.Call(KQ_API.kq_use_odin, 1, player.Name, player.Account, price));

    private static void AnnounceItem(BareSession player, int grade, string nickname = "") =>
        Announce(
            player,
            SHOW_TYPE.Item,
            SHOW_KIND.Grade,
            $"text_key_showoff_grade_{grade}",
            subject: "text_key_item",
            nickname
        );

    private static void Announce(
        BareSession player,
        SHOW_TYPE type,
        SHOW_KIND kind,
        string key,
        string subject,
        string nickname = ""
    ) =>
        new CS_SHOWOFF
        {
            strName = nickname,
            eType = COUNT,
            eShowType = type,
            btShowKind = (byte)kind,
            strShowKey = key,
            strValue1 = subject,
        }.Send(player);

    private void Whisper(BareSession player, long receiver)
    {
        // Whispers count towards the limit of chat lines.
        Service.AdvanceClock(TimeSpan.FromSeconds(2));
        new CS_WHISPER_REQ { lTarget = receiver, strText = "psst" }.Send(player);
        player.ReadWaitingMessages();
    }

    /// <summary>Loads a conversation page by page, the newest whispers first.</summary>
    private static int CountWhispers(BarePlayer player, BarePlayer partner)
    {
        int count = 0;
        long oldestLoaded = 0;
        while (true)
        {
            var page = player
                .Call(KQ_API.kq_load_chat_message, 1, player.Account, partner.Account, oldestLoaded)
                .Rows("table0");
            if (page.Count == 0)
                return count;

            count += page.Count;
            oldestLoaded = KQ_JSONCtrl.GetLONG(page[^1], "SerialNo");
        }
    }
}
