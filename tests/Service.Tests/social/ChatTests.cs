using Orvane.Game;
using Orvane.Peer;
using static P6NetCommon.GROUP_TYPE;

namespace Orvane.Service.Tests;

public class ChatTests : RunningService
{
    [Fact]
    public void Chat_lines_lose_line_breaks_and_end_after_eighty_letters()
    {
        var ada = EnterChannel(LogIn("Ada"));

        ada.Broadcast(new CC_CHAT { m_strMSG = "a\nb" + new string('c', 99) });

        // Without the line break, these are 2 + 78 letters.
        Assert.Equal("ab" + new string('c', 78), ada.NextBroadcast<CC_CHAT>().m_strMSG);
    }

    [Fact]
    public void A_chat_line_cannot_look_like_an_announcement_or_come_from_another_group()
    {
        var ada = EnterChannel(LogIn("Ada"));

        // Ada's game sends a normal line, but says that it is an announcement in the guild's chat.
        ada.Broadcast(
            new CC_CHAT
            {
                m_strMSG = "Hello",
                m_eShowType = SHOW_TYPE.Announce,
                m_eTYPE = CHAT_GUILD,
            }
        );

        var line = ada.NextBroadcast<CC_CHAT>();
        Assert.Equal(SHOW_TYPE.None, line.m_eShowType);
        Assert.Equal(CHAT_CHANNEL, line.m_eTYPE);
    }

    [Fact]
    public void Players_can_write_five_lines_in_five_seconds()
    {
        var ada = EnterChannel(LogIn("Ada"));
        var bo = EnterChannel(LogIn("Bo"));

        // One of these lines is too many.
        for (int count = 0; count < 6; count++)
            ada.Broadcast(new CC_CHAT { m_strMSG = "again" });

        // The last message tells Ada why her sixth line was dropped.
        Assert.Equal(CS_PROTOCOL.CS_CHAT_ACK, ada.Drain()[^1]);
        Assert.Equal(5, bo.Drain().Count);

        Service.Advance(TimeSpan.FromSeconds(5));
        ada.Broadcast(new CC_CHAT { m_strMSG = "later" });
        Assert.Equal("later", bo.NextBroadcast<CC_CHAT>().m_strMSG);
    }

    [Fact]
    public void One_payment_buys_one_message_to_all_channels_of_the_world()
    {
        const int Price = 50;
        var player = LogInWithHero("Ada", level: 30);
        var ada = EnterChannel(player);
        var inOtherChannel = EnterChannel(LogIn("Bo"), channel: 7);
        var inOtherWorld = EnterChannel(LogIn("Flo", world: 2));

        // The game names the price, and the service accepts only the right one.
        Assert.Equal(ResultCode.Refused, Pay(1));
        Assert.Equal(ResultCode.Success, Pay(Price));

        // Ada sends two messages, but has paid for only one. The other one is dropped. All channels of her
        // world get the paid one, also her own.
        new CS_CHAT_REQ { eShowType = SHOW_TYPE.Announce, strChat = "paid" }.Send(ada);
        new CS_CHAT_REQ { strChat = "unpaid" }.Send(ada);
        Assert.Single(ada.Drain());

        var message = inOtherChannel.Next<CS_CHAT_ACK>();
        Assert.Equal("Ada", message.strName);
        Assert.Equal("paid", message.strChat);

        // It does not look like an announcement, although her game has asked for that.
        Assert.Equal(SHOW_TYPE.None, message.eShowType);
        Assert.Empty(inOtherChannel.Drain());
        Assert.Empty(inOtherWorld.Drain());

        int Pay(int price) => BarePlayer.ResultOf(player.Call(KQ_API.kq_use_odin, 1, "Ada", player.Account, price));
    }

    [Fact]
    public void A_guild_message_is_free_and_reaches_only_guild_members()
    {
        var ada = LogIn("Ada");
        var guildmate = EnterGuildChat(LogIn("Bo"), guild: 7);
        var stranger = EnterChannel(LogIn("Cy"));
        EnterGuildChat(ada, guild: 7);

        // Ada sends the message from her channel, and has not paid for it.
        new CS_CHAT_REQ { btGuild = 1, strChat = "to arms" }.Send(EnterChannel(ada));

        Assert.Equal("to arms", guildmate.Next<CS_CHAT_ACK>().strChat);
        Assert.Empty(stranger.Drain());
    }

    [Fact]
    public void A_call_for_help_reaches_the_guild_with_the_number_and_name_of_the_enemy_team()
    {
        var ada = LogIn("Ada");
        var guildmate = EnterGuildChat(LogIn("Bo"), guild: 7);
        EnterGuildChat(ada, guild: 7);

        // Ada calls her guild for help against team 3.
        new CS_SHOWOFF
        {
            eShowType = SHOW_TYPE.Guild,
            btShowKind = (byte)SHOW_KIND.Guild_Help,
            strShowKey = "text_key_showoff_guild_help",
            iValue1 = 3,
            strValue1 = "Team 3",
        }.Send(EnterChannel(ada));

        // Some games show the number, and others the name.
        var call = guildmate.Next<CS_SHOWOFF>();
        Assert.Equal(3, call.iValue1);
        Assert.Equal("Team 3", call.strValue1);
    }

    /// <summary>Games announce in the chat what their players have found or achieved.</summary>
    [Theory]
    [InlineData("text_key_showoff_grade_5", false)]
    [InlineData("text_key_showoff_grade_6", true)]
    public void Only_items_of_the_highest_grade_are_announced_in_all_channels(string grade, bool isForAllChannels)
    {
        var ada = EnterChannel(LogIn("Ada"));
        var inSameChannel = EnterChannel(LogIn("Bo"));
        var inOtherChannel = EnterChannel(LogIn("Cy"), channel: 2);

        // Grade 6 is the highest one.
        Announce(ada, SHOW_TYPE.Item, SHOW_KIND.Grade, grade, subject: "text_key_item");

        // Ada's message names another player, which the service corrects.
        Assert.Equal("Ada", inSameChannel.Next<CS_SHOWOFF>().strName);
        Assert.Equal(isForAllChannels, inOtherChannel.Drain().Contains(CS_PROTOCOL.CS_SHOWOFF));
    }

    /// <summary>Games announce in the chat what their players have found or achieved.</summary>
    [Fact]
    public void Invented_announcements_reach_nobody()
    {
        var ada = EnterChannel(LogIn("Ada"));

        // The subject must be the key of a text, and not a text.
        Announce(ada, SHOW_TYPE.Item, SHOW_KIND.Grade, "text_key_showoff_grade_6", subject: "cheap gold here");

        // The table has no such announcement for items.
        Announce(ada, SHOW_TYPE.Item, SHOW_KIND.Grade, "text_key_showoff_level_50", subject: "");

        // Only the service itself announces friend requests.
        Announce(ada, SHOW_TYPE.Friend, SHOW_KIND.FriendNotify, "text_key_showoff_friend_request", subject: "");

        Assert.Empty(ada.Drain());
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
        boInChat.Drain();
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
        boInChat.Drain();
        Whisper(adaInChat, bo.Account);

        Assert.Equal(3, CountWhispers(ada, partner: bo));
        Assert.Equal(1, CountWhispers(bo, partner: ada));
    }

    [Fact]
    public void Many_new_mails_cause_only_one_notice_which_waits_for_the_next_session()
    {
        var ada = LogIn("Ada");
        InService(() =>
        {
            var ledger = new Ledger(Service, ada.Account, "test");
            for (int count = 0; count < 300; count++)
                ledger.SendMailAndNotify(new Mail("text_key_mail_gift", KQ_ResourceType.gold, 1));
        });

        // This message is the notice.
        Assert.Equal([CS_PROTOCOL.CS_FRIEND_ACK], EnterChannel(ada).Drain());
    }

    private static BareSession EnterChannel(BarePlayer player, int channel = 1) =>
        player.Enter(login =>
        {
            login.eType = CHAT_CHANNEL;
            login.nGroupID = channel;
        });

    private BareSession EnterGuildChat(BarePlayer player, int guild)
    {
        InService(() => RoomPass.SetGuild(Service.Db, player.Account, guild));
        return player.Enter(login =>
        {
            login.eType = CHAT_GUILD;
            login.nGroupID = guild;
        });
    }

    private static void Announce(BareSession player, SHOW_TYPE type, SHOW_KIND kind, string key, string subject) =>
        new CS_SHOWOFF
        {
            strName = "Somebody else",
            eType = COUNT,
            eShowType = type,
            btShowKind = (byte)kind,
            strShowKey = key,
            strValue1 = subject,
        }.Send(player);

    private void Whisper(BareSession player, long receiver)
    {
        // Whispers count towards the limit of chat lines.
        Service.Advance(TimeSpan.FromSeconds(2));
        new CS_WHISPER_REQ { lTarget = receiver, strText = "psst" }.Send(player);
        player.Drain();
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
