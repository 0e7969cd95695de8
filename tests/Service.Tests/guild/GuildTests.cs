using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>
/// Tests creating and joining guilds, and their ranking. GuildTests.Members.cs is about what members can do.
/// </summary>
public partial class GuildTests : RunningService
{
    private const int CreationPrice = 10_000;

    private enum CreateResult
    {
        Success = ResultCode.Success,
        Refused = ResultCode.Refused,
        NotEnoughGold = -2,
        MustWait = -3,
        NameTaken = -102,
        InvalidName = -103,
        StageNotCleared = -104,
        AlreadyInGuild = -1103,
    }

    private enum JoinResult
    {
        Success = ResultCode.Success,
        GuildIsFull = -103,
        RequirementsNotMet = -105,
        AlreadyApplied = -106,
        MustWait = -107,
        NotAllowed = -110,
        NoSuchGuild = -1102,
        AlreadyInGuild = -1103,
        NoSuchApplication = -1104,
    }

    private enum Recruiting
    {
        Everybody = 0,
        OnRequest = 1,
        ByInvitation = 2,
    }

    /// <summary>The level that new members need. The game sends its place in a list of eleven levels, from 0.</summary>
    private enum RequiredLevel
    {
        Level1 = 0,
        Level10 = 2,
        Unknown = 11,
    }

    [Fact]
    public void Creating_a_guild_costs_10000_gold()
    {
        var ada = LogInWithHero("Ada", level: 20);

        SetAmount(ada, KQ_ResourceType.gold, CreationPrice - 1);
        Assert.Equal(CreateResult.NotEnoughGold, CreateGuild(ada, "Dawn"));

        SetAmount(ada, KQ_ResourceType.gold, CreationPrice);
        Assert.Equal(CreateResult.Success, CreateGuild(ada, "Dawn"));
        Assert.Equal(0, AmountOf(ada.Account, KQ_ResourceType.gold));
    }

    [Fact]
    public void A_guild_member_cannot_create_another_guild_and_pays_nothing_for_it()
    {
        var ada = LogInMember("Ada");
        SetAmount(ada, KQ_ResourceType.gold, 50_000);

        Assert.Equal(CreateResult.AlreadyInGuild, CreateGuild(ada, "Dusk"));

        Assert.Equal(50_000, AmountOf(ada.Account, KQ_ResourceType.gold));
    }

    [Fact]
    public void A_player_has_to_clear_the_eighth_stage_before_creating_a_guild()
    {
        // Heroes of level 8 have just reached that stage.
        var newcomer = LogInWithHero("Young", level: 8);

        Assert.Equal(CreateResult.StageNotCleared, CreateGuild(newcomer, "Dawn"));
    }

    [Theory]
    [InlineData("D")] // This is too short.
    [InlineData("Thirteen more")] // This is one letter too long.
    [InlineData("Da\nwn")] // This has a line break.
    [InlineData("\u3164\u3164")] // These two letters look like spaces.
    [InlineData("Dawn\u00A0Co")] // This looks like a normal space, but is another character.
    [InlineData("\U000E0041")] // This letter is invisible.
    public void A_guild_name_has_two_to_twelve_visible_letters(string invalidName)
    {
        var ada = LogInWithHero("Ada", level: 20);

        Assert.Equal(CreateResult.InvalidName, CreateGuild(ada, invalidName));
    }

    [Fact]
    public void A_guild_with_an_unknown_symbol_is_refused()
    {
        const int UnknownSymbol = -1;
        var ada = LogInWithHero("Ada", level: 20);

        Assert.Equal(CreateResult.Refused, CreateGuild(ada, "Dawn", symbol: UnknownSymbol));
    }

    [Fact]
    public void A_guild_with_an_unknown_required_level_is_refused()
    {
        var ada = LogInWithHero("Ada", level: 20);

        Assert.Equal(CreateResult.Refused, CreateGuild(ada, "Dawn", requiredLevel: RequiredLevel.Unknown));
    }

    [Fact]
    public void Capitals_make_no_difference_in_guild_names()
    {
        var ada = LogInWithHero("Ada", level: 20);
        var bo = LogInWithHero("Bo", level: 20);
        CreateGuild(ada, "Dawn");

        Assert.Equal(CreateResult.NameTaken, CreateGuild(bo, "DAWN"));
        Assert.True(CanFind(bo, "dAwN"));
    }

    [Fact]
    public void Players_can_find_only_guilds_of_their_own_world()
    {
        var ada = LogInWithHero("Ada", level: 20);
        CreateGuild(ada, "Dawn");

        var inSameWorld = LogIn("Near", world: 1);
        var inOtherWorld = LogIn("Far", world: 2);

        Assert.True(CanFind(inSameWorld, "Dawn"));
        Assert.False(CanFind(inOtherWorld, "Dawn"));
    }

    [Fact]
    public void Both_ways_to_write_a_Korean_name_in_Unicode_are_the_same_name()
    {
        const string Composed = "새벽";
        const string Decomposed = "\u1109\u1162\u1107\u1167\u11A8";
        var ada = LogInWithHero("Ada", level: 20);
        var bo = LogInWithHero("Bo", level: 20);
        CreateGuild(ada, Composed);

        Assert.Equal(CreateResult.NameTaken, CreateGuild(bo, Decomposed));
        Assert.True(CanFind(bo, Decomposed));
    }

    [Fact]
    public async Task Only_one_of_two_simultaneous_founders_gets_the_guild_name_and_pays()
    {
        var ada = LogInWithHero("Ada", level: 20);
        var bo = LogInWithHero("Bo", level: 20);
        SetAmount(ada, KQ_ResourceType.gold, CreationPrice);
        SetAmount(bo, KQ_ResourceType.gold, CreationPrice);

        var results = await Task.WhenAll(
            Task.Run(() => CreateGuild(ada, "Dawn")),
            Task.Run(() => CreateGuild(bo, "dawn"))
        );

        Assert.Contains(CreateResult.Success, results);
        Assert.Contains(CreateResult.NameTaken, results);

        // The other one still has the gold.
        long remainingGold = AmountOf(ada.Account, KQ_ResourceType.gold) + AmountOf(bo.Account, KQ_ResourceType.gold);
        Assert.Equal(CreationPrice, remainingGold);
    }

    [Fact]
    public void Only_the_requested_guild_can_accept_a_request_to_join()
    {
        var owner = LogInWithHero("Ada", level: 20);
        var ownerOfOtherGuild = LogInWithHero("Bo", level: 20);
        var applicant = LogInWithHero("Cy", level: 20);
        CreateGuild(owner, "Dawn", Recruiting.OnRequest);
        CreateGuild(ownerOfOtherGuild, "Dusk");
        int guild = GuildOf(owner);
        AskToJoin(applicant, guild);

        // The applicant could only accept an invitation, but has none.
        Assert.Equal(JoinResult.NoSuchApplication, Accept(by: applicant, applicant, guild));

        Assert.Equal(JoinResult.NotAllowed, Accept(by: ownerOfOtherGuild, applicant, guild));

        Assert.Equal(JoinResult.Success, Accept(by: owner, applicant, guild));
        Assert.Equal(guild, GuildOf(applicant));
    }

    [Fact]
    public void Only_the_requested_guild_can_see_a_request_to_join()
    {
        var owner = LogInWithHero("Ada", level: 20);
        var ownerOfOtherGuild = LogInWithHero("Bo", level: 20);
        var applicant = LogInWithHero("Cy", level: 20);
        CreateGuild(owner, "Dawn", Recruiting.OnRequest);
        CreateGuild(ownerOfOtherGuild, "Dusk");
        int guild = GuildOf(owner);

        AskToJoin(applicant, guild);

        Assert.Equal(1, CountRequests(guild, seenBy: owner));
        Assert.Equal(0, CountRequests(guild, seenBy: ownerOfOtherGuild));
    }

    [Fact]
    public void A_player_cannot_send_the_same_guild_a_second_request()
    {
        var owner = LogInWithHero("Ada", level: 20);
        var applicant = LogInWithHero("Cy", level: 20);
        CreateGuild(owner, "Dawn", Recruiting.OnRequest);

        Assert.Equal(JoinResult.Success, AskToJoin(applicant, GuildOf(owner)));
        Assert.Equal(JoinResult.AlreadyApplied, AskToJoin(applicant, GuildOf(owner)));
    }

    [Fact]
    public void A_guild_can_require_a_level()
    {
        var owner = LogInWithHero("Ada", level: 20);
        var tooWeak = LogInWithHero("Di", level: 9);
        var strongEnough = LogInWithHero("Cy", level: 10);
        CreateGuild(owner, "Dawn", requiredLevel: RequiredLevel.Level10);

        Assert.Equal(JoinResult.RequirementsNotMet, AskToJoin(tooWeak, GuildOf(owner)));
        Assert.Equal(JoinResult.Success, AskToJoin(strongEnough, GuildOf(owner)));
    }

    [Fact]
    public void A_closed_guild_admits_only_invited_players()
    {
        var owner = LogInWithHero("Bo", level: 20);
        var friend = LogInWithHero("Cy", level: 20);
        MakeFriends(owner, friend);
        CreateGuild(owner, "Dawn", Recruiting.ByInvitation);
        int guild = GuildOf(owner);

        Assert.Equal(JoinResult.RequirementsNotMet, AskToJoin(friend, guild));

        // The owner can invite Cy, because they are friends.
        Invite(by: owner, friend, guild);
        Assert.Equal(JoinResult.Success, AskToJoin(friend, guild));
        Assert.Equal(guild, GuildOf(friend));
    }

    [Fact]
    public void Members_can_invite_only_their_friends_and_each_of_them_once()
    {
        var member = LogInMember("Bo");
        var cy = LogInWithHero("Cy", level: 20);
        Assert.Equal(JoinResult.NotAllowed, Invite(by: member, cy, GuildOf(member)));

        MakeFriends(member, cy);
        Assert.Equal(JoinResult.Success, Invite(by: member, cy, GuildOf(member)));

        // A second invitation is refused in the same way as a second request to join.
        Assert.Equal(JoinResult.AlreadyApplied, Invite(by: member, cy, GuildOf(member)));
    }

    [Fact]
    public void The_owner_cannot_accept_an_invitation_for_the_invited_player()
    {
        var owner = LogInOwner("Bo");
        var friend = LogInWithHero("Cy", level: 20);
        MakeFriends(owner, friend);
        Invite(by: owner, friend, GuildOf(owner));

        // The owner could accept a request to join, but the friend has sent none.
        Assert.Equal(JoinResult.NoSuchApplication, Accept(by: owner, friend, GuildOf(owner)));
    }

    [Fact]
    public void Joining_a_guild_deletes_the_requests_to_others()
    {
        var ada = LogInWithHero("Ada", level: 20);
        var bo = LogInWithHero("Bo", level: 20);
        var applicant = LogInWithHero("Cy", level: 20);
        CreateGuild(ada, "OnRequest", Recruiting.OnRequest);
        CreateGuild(bo, "Open");
        AskToJoin(applicant, GuildOf(ada));

        // Bo's guild admits everybody at once.
        AskToJoin(applicant, GuildOf(bo));

        Assert.Equal(GuildOf(bo), GuildOf(applicant));
        Assert.Equal(0, CountRequests(GuildOf(ada), seenBy: ada));
    }

    [Fact]
    public void A_guild_member_cannot_join_another_guild()
    {
        var ada = LogInMember("Ada");
        var bo = LogInWithHero("Bo", level: 20);
        CreateGuild(bo, "Dusk");

        Assert.Equal(JoinResult.AlreadyInGuild, AskToJoin(ada, GuildOf(bo)));
    }

    [Fact]
    public void Players_cannot_join_a_guild_that_does_not_exist()
    {
        const int NoGuild = 99;
        var ada = LogInWithHero("Ada", level: 20);

        Assert.Equal(JoinResult.NoSuchGuild, AskToJoin(ada, NoGuild));
    }

    [Fact]
    public void After_leaving_a_guild_players_have_to_wait_a_day_for_the_next_one()
    {
        // Both are members of the same guild.
        var owner = LogInMember("Ada");
        var leaver = LogInMember("Cy");
        int guild = GuildOf(owner);

        Assert.Equal(MemberResult.Success, Leave(leaver));

        Assert.Equal(JoinResult.MustWait, AskToJoin(leaver, guild));
        Assert.Equal(CreateResult.MustWait, CreateGuild(leaver, "Mine"));

        Service.AdvanceClock(TimeSpan.FromDays(1));
        Assert.Equal(JoinResult.Success, AskToJoin(leaver, guild));
    }

    [Fact]
    public async Task Only_one_of_two_simultaneous_requests_gets_the_last_place_in_a_guild()
    {
        const int MaxMembers = 20;
        int guild = CreateGuildWithMembers(MaxMembers - 1);
        var ada = LogInWithHero("Ada", level: 20);
        var bo = LogInWithHero("Bo", level: 20);

        var results = await Task.WhenAll(Task.Run(() => AskToJoin(ada, guild)), Task.Run(() => AskToJoin(bo, guild)));

        Assert.Contains(JoinResult.Success, results);
        Assert.Contains(JoinResult.GuildIsFull, results);
    }

    [Fact]
    public void A_player_can_have_requests_to_five_guilds_at_the_same_time()
    {
        var ada = LogInWithHero("Ada", level: 20);
        var guilds = CreateGuildsOnRequest(6);
        int sixthGuild = guilds[5];

        foreach (int guild in guilds.Take(5))
            Assert.Equal(JoinResult.Success, AskToJoin(ada, guild));

        // A sixth request is refused in the same way as a repeated one.
        Assert.Equal(JoinResult.AlreadyApplied, AskToJoin(ada, sixthGuild));

        // When one of the five is withdrawn, there is room for another one.
        Assert.Equal(JoinResult.Success, WithdrawRequest(ada, guilds[0]));
        Assert.Equal(JoinResult.Success, AskToJoin(ada, sixthGuild));
    }

    [Fact]
    public void A_request_to_join_a_guild_is_deleted_together_with_the_players_account()
    {
        var owner = LogInWithHero("Ada", level: 20);
        var applicant = LogInWithHero("Cy", level: 20);
        CreateGuild(owner, "Dawn", Recruiting.OnRequest);
        AskToJoin(applicant, GuildOf(owner));
        Assert.Equal(1, CountRequests(GuildOf(owner), seenBy: owner));

        applicant.CallInUpdate(KQ_API.kq_delete_account, applicant.Account);

        Assert.Equal(0, CountRequests(GuildOf(owner), seenBy: owner));
    }

    [Fact]
    public void Guilds_are_ranked_by_honour_and_then_by_age()
    {
        var ada = LogInWithHero("Ada", level: 20);
        AddGuild("Older", honour: 0);
        AddGuild("Younger", honour: 0);
        AddGuild("Honoured", honour: 5);

        var ranking = LoadRanking(ada, page: 0);

        Assert.Equal(["Honoured", "Older", "Younger"], GuildNames(ranking, "table0"));
    }

    [Fact]
    public void The_guild_ranking_also_names_the_rank_of_the_players_own_guild()
    {
        var ada = LogInMember("Ada");
        AddGuild("Better", honour: 5);

        var ranking = LoadRanking(ada, page: 0);

        Assert.Equal(2, KQ_JSONCtrl.GetINT(ranking["table1"]![0], "Guild Rank"));
    }

    [Fact]
    public void The_guild_ranking_has_pages_of_twenty_guilds()
    {
        var ada = LogInWithHero("Ada", level: 20);
        for (int number = 1; number <= 20; number++)
            AddGuild($"Better{number}", honour: 5);
        AddGuild("Last", honour: 0);

        // The pages are numbered from 0.
        var secondPage = LoadRanking(ada, page: 1);

        Assert.Equal(["Last"], GuildNames(secondPage, "table0"));
        Assert.Equal(21, KQ_JSONCtrl.GetINT(secondPage["table0"]![0], "Rank"));
    }

    [Fact]
    public void At_most_twenty_guilds_are_recommended_to_a_player()
    {
        var ada = LogInWithHero("Ada", level: 20);
        for (int number = 1; number <= 21; number++)
            AddGuild($"Guild{number}", honour: 0);

        var reply = ada.Call(KQ_API.kq_guild_recommend, 1, ada.Account);

        Assert.Equal(20, GuildNames(reply, "table1").Count);
    }

    /// <summary>In the first version of the game, guilds belonged to no world and had no owner.</summary>
    [Fact]
    public void A_guild_of_the_first_version_gets_the_world_and_the_owner_from_its_members()
    {
        const int OlderAccount = 1;
        const int NewerAccount = 2;
        using var folder = new TempFolder();
        string file = Path.Combine(folder.Path, "old.db");
        using (var oldDatabase = CreateFirstVersion(file))
            AddGuildWithMembers(oldDatabase, world: 2, OlderAccount, NewerAccount);

        // This brings the old database up to date.
        using var db = new Database(file, Schema.Migrations);

        Assert.Equal(2, db.QueryScalar<int>($"SELECT world FROM guild"));

        // The member with the oldest account becomes the owner.
        Assert.Equal(Position.Owner, LoadPosition(db, OlderAccount));
        Assert.Equal(Position.Member, LoadPosition(db, NewerAccount));
    }

    /// <summary>In the first version of the game, there could be guilds without members.</summary>
    [Fact]
    public void A_guild_of_the_first_version_without_members_is_deleted()
    {
        using var folder = new TempFolder();
        string file = Path.Combine(folder.Path, "old.db");
        using (var oldDatabase = CreateFirstVersion(file))
            oldDatabase.Execute($"INSERT INTO guild (name) VALUES ('WithoutMembers')");

        using var db = new Database(file, Schema.Migrations);

        Assert.Empty(db.QueryColumn<string>($"SELECT name FROM guild"));
    }

    /// <summary>Logs in a member of the guild "Dawn". The first one is its owner.</summary>
    private BarePlayer LogInMember(string name)
    {
        var player = LogInWithHero(name, level: 20);
        InService(() => Guilds.JoinOrCreate(Service, player.Account, "Dawn"));
        return player;
    }

    private int GuildOf(BarePlayer player) => InService(() => Guild.FindByMember(Service, player.Account)?.Id ?? 0);

    private static CreateResult CreateGuild(
        BarePlayer founder,
        string name,
        Recruiting recruiting = Recruiting.Everybody,
        RequiredLevel requiredLevel = RequiredLevel.Level1,
        int symbol = 0
    )
    {
        // The service knows the price and ignores this one.
        const int Price = 1;
        const int Type = 1;
        const int Region = 0;
        const string Description = "";
        var reply = founder.CallInUpdate(
            KQ_API.kq_guild_create,
            1,
            founder.Account,
            Price,
            Uri.EscapeDataString(name),
            Type,
            symbol,
            Region,
            (int)recruiting,
            (int)requiredLevel,
            Description
        );
        return (CreateResult)BarePlayer.ResultOf(reply);
    }

    private static JoinResult AskToJoin(BarePlayer player, int guild) =>
        Apply(player, GuildInviteAction.Ask, player, guild);

    private static JoinResult Invite(BarePlayer by, BarePlayer player, int guild) =>
        Apply(by, GuildInviteAction.Invite, player, guild);

    private static JoinResult Accept(BarePlayer by, BarePlayer player, int guild) =>
        Apply(by, GuildInviteAction.Accept, player, guild);

    private static JoinResult WithdrawRequest(BarePlayer player, int guild) =>
        Apply(player, GuildInviteAction.Refuse, player, guild);

    private static JoinResult Apply(BarePlayer caller, GuildInviteAction action, BarePlayer player, int guild) =>
        (JoinResult)
            BarePlayer.ResultOf(
                caller.CallInUpdate(KQ_API.kq_guild_save_invite, 1, (byte)action, player.Account, guild)
            );

    private static bool CanFind(BarePlayer player, string name) =>
        player.Call(KQ_API.kq_guild_search, 1, Uri.EscapeDataString(name)).Rows("table0").Count == 1;

    /// <summary>Returns how many requests to a guild a player can see.</summary>
    private static int CountRequests(int guild, BarePlayer seenBy) =>
        seenBy.Call(KQ_API.kq_guild_load_ask, 1, guild).Rows("table0").Count;

    private static JsonNode LoadRanking(BarePlayer player, int page) =>
        player.Call(KQ_API.kq_guild_load_rank, 1, player.Account, page);

    private static List<string> GuildNames(JsonNode reply, string table) =>
        [.. reply.Rows(table).Select(row => KQ_JSONCtrl.Get(row, "Name", ""))];

    private void MakeFriends(BarePlayer player, BarePlayer other) =>
        InService(() => Friends.AddFriendship(Service, player.Account, other.Account));

    /// <summary>Creates a guild with this many members, and returns its ID.</summary>
    private int CreateGuildWithMembers(int count) =>
        InService(() =>
        {
            int guild = 0;
            for (int number = 1; number <= count; number++)
            {
                string name = $"Member{number}";
                long member = Veterans.CreatePlayer(Service, name, level: 1, device: name).Account;
                guild = Guilds.JoinOrCreate(Service, member, "Large").Id;
            }

            return guild;
        });

    private List<int> CreateGuildsOnRequest(int count)
    {
        List<int> guilds = [];
        for (int number = 1; number <= count; number++)
        {
            var owner = LogInWithHero($"Owner{number}", level: 20);
            CreateGuild(owner, $"Guild{number}", Recruiting.OnRequest);
            guilds.Add(GuildOf(owner));
        }

        return guilds;
    }

    private void AddGuild(string name, int honour) =>
        InService(() =>
            Service.Db.Execute(
                $"""
                INSERT INTO guild (world, name, honour, created, changed)
                VALUES (1, {name}, {honour}, {Service.Now}, {Service.Now})
                """
            )
        );

    /// <summary>Creates a database as the first version of the game did.</summary>
    private static Database CreateFirstVersion(string file) =>
        new(file, [.. Schema.Migrations.Where(step => Schema.OldestMigrations.Contains(step.Name))]);

    private static void AddAccount(Database db, int account, int world) =>
        db.Execute(
            $"""
            INSERT INTO account (serial, world, login_type, device, created)
            VALUES ({account}, {world}, 0, '', '2030-01-01')
            """
        );

    /// <summary>Adds a guild to a database of the first version, and accounts of this world as its members.</summary>
    private static void AddGuildWithMembers(Database db, int world, params int[] accounts)
    {
        const int Guild = 1;
        foreach (int account in accounts)
            AddAccount(db, account, world);
        db.Execute($"INSERT INTO guild (id, name) VALUES ({Guild}, 'Dawn')");
        foreach (int account in accounts)
            db.Execute($"INSERT INTO guild_member (account, guild) VALUES ({account}, {Guild})");
    }

    private static Position LoadPosition(Database db, int account) =>
        (Position)db.QueryScalar<int>($"SELECT position FROM guild_member WHERE account = {account}");
}
