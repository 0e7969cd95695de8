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

    [Fact]
    public void Creating_a_guild_costs_gold_once_and_needs_a_cleared_stage()
    {
        var ada = LogInWithHero("Ada", level: 20);
        var newcomer = LogInWithHero("Young", level: 8);

        // At level 8, the newcomer has not cleared that stage.
        Assert.Equal(CreateResult.StageNotCleared, CreateGuild(newcomer, "Dawn"));

        SetAmount(ada, KQ_ResourceType.gold, CreationPrice - 1);
        Assert.Equal(CreateResult.NotEnoughGold, CreateGuild(ada, "Dawn"));

        SetAmount(ada, KQ_ResourceType.gold, 2 * CreationPrice);
        Assert.Equal(CreateResult.Success, CreateGuild(ada, "Dawn"));
        Assert.Equal(CreateResult.AlreadyInGuild, CreateGuild(ada, "Dusk"));

        // Ada had enough gold for two guilds, but has paid for one.
        Assert.Equal(CreationPrice, AmountOf(ada.Account, KQ_ResourceType.gold));
    }

    [Theory]
    [InlineData("D")] // This is too short.
    [InlineData("Thirteen more")] // This is one letter too long.
    [InlineData("Da\nwn")] // This has a line break.
    [InlineData("\u3164\u3164")] // These two letters look like spaces.
    [InlineData("Dawn\u00A0Co")] // This space does not break the line.
    [InlineData("\U000E0041")] // This letter is invisible.
    public void A_guild_name_has_two_to_twelve_visible_letters(string invalidName)
    {
        var ada = LogInWithHero("Ada", level: 20);

        Assert.Equal(CreateResult.InvalidName, CreateGuild(ada, invalidName));
    }

    [Fact]
    public void A_guild_needs_a_valid_symbol_and_required_level()
    {
        var ada = LogInWithHero("Ada", level: 20);

        Assert.Equal(CreateResult.Refused, CreateGuild(ada, "Dawn", symbol: -1));

        // The required level is a place in a list, which is shorter.
        Assert.Equal(CreateResult.Refused, CreateGuild(ada, "Dawn", requiredLevel: 11));
    }

    [Fact]
    public void Guild_names_are_unique_in_a_world_and_capitals_make_no_difference()
    {
        var ada = LogInWithHero("Ada", level: 20);
        var bo = LogInWithHero("Bo", level: 20);
        CreateGuild(ada, "Dawn");

        Assert.Equal(CreateResult.NameTaken, CreateGuild(bo, "DAWN"));
        Assert.True(CanFind(bo, "dAwN"));

        var inOtherWorld = LogIn("Far", world: 2);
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
    public void A_request_to_join_has_to_be_accepted_by_the_guild()
    {
        var owner = LogInWithHero("Ada", level: 20);
        var applicant = LogInWithHero("Cy", level: 20);
        var ownerOfOtherGuild = LogInWithHero("Bo", level: 20);
        CreateGuild(ownerOfOtherGuild, "Dusk");
        CreateGuild(owner, "Dawn", Recruiting.OnRequest);
        int guild = GuildOf(owner);

        Assert.Equal(JoinResult.Success, AskToJoin(applicant, guild));
        Assert.Equal(JoinResult.AlreadyApplied, AskToJoin(applicant, guild));
        Assert.Equal(1, CountRequests(owner, guild));
        Assert.Equal(0, CountRequests(ownerOfOtherGuild, guild));

        // Neither the applicant nor the owner of another guild can accept the request.
        Assert.Equal(JoinResult.NoSuchApplication, Accept(by: applicant, applicant, guild));
        Assert.Equal(JoinResult.NotAllowed, Accept(by: ownerOfOtherGuild, applicant, guild));
        Assert.Equal(JoinResult.Success, Accept(by: owner, applicant, guild));
        Assert.Equal(guild, GuildOf(applicant));
    }

    [Fact]
    public void A_guild_can_require_a_level()
    {
        // The game offers a list of levels, and sends the place in this list, from 0.
        const int PlaceOfLevel10 = 2;
        var owner = LogInWithHero("Ada", level: 20);
        var tooWeak = LogInWithHero("Di", level: 9);
        var strongEnough = LogInWithHero("Cy", level: 20);
        CreateGuild(owner, "Dawn", Recruiting.OnRequest, PlaceOfLevel10);

        Assert.Equal(JoinResult.RequirementsNotMet, AskToJoin(tooWeak, GuildOf(owner)));
        Assert.Equal(JoinResult.Success, AskToJoin(strongEnough, GuildOf(owner)));
    }

    [Fact]
    public void A_closed_guild_admits_only_friends_whom_a_member_has_invited()
    {
        var owner = LogInWithHero("Bo", level: 20);
        var friend = LogInWithHero("Cy", level: 20);
        CreateGuild(owner, "Dawn", Recruiting.ByInvitation);
        int guild = GuildOf(owner);

        // Before they are friends, Cy can neither join nor be invited.
        Assert.Equal(JoinResult.RequirementsNotMet, AskToJoin(friend, guild));
        Assert.Equal(JoinResult.NotAllowed, Invite(by: owner, friend, guild));

        InService(() => Friends.AddFriendship(Service, owner.Account, friend.Account));
        Assert.Equal(JoinResult.Success, Invite(by: owner, friend, guild));
        Assert.Equal(JoinResult.AlreadyApplied, Invite(by: owner, friend, guild));

        // The owner cannot accept the invitation for the friend.
        Assert.Equal(JoinResult.NoSuchApplication, Accept(by: owner, friend, guild));
        Assert.Equal(JoinResult.Success, AskToJoin(friend, guild));
        Assert.Equal(guild, GuildOf(friend));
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
        Assert.Equal(0, CountRequests(ada, GuildOf(ada)));
    }

    [Fact]
    public void Players_can_neither_join_two_guilds_nor_a_guild_that_does_not_exist()
    {
        const int NoGuild = 99;
        var ada = LogInWithHero("Ada", level: 20);
        var bo = LogInWithHero("Bo", level: 20);
        CreateGuild(ada, "Dawn");

        Assert.Equal(JoinResult.NoSuchGuild, AskToJoin(bo, NoGuild));
        CreateGuild(bo, "Dusk");
        Assert.Equal(JoinResult.AlreadyInGuild, AskToJoin(bo, GuildOf(ada)));
    }

    [Fact]
    public void After_leaving_a_guild_players_have_to_wait_a_day_for_the_next_one()
    {
        var owner = LogInMember("Ada");
        var leaver = LogInMember("Cy");
        int guild = GuildOf(owner);
        Assert.Equal(MemberResult.Success, Leave(leaver));

        Assert.Equal(JoinResult.MustWait, AskToJoin(leaver, guild));
        Assert.Equal(CreateResult.MustWait, CreateGuild(leaver, "Mine"));

        Service.Advance(TimeSpan.FromDays(1));
        Assert.Equal(JoinResult.Success, AskToJoin(leaver, guild));
    }

    [Fact]
    public async Task Only_one_of_two_simultaneous_requests_gets_the_last_place_in_a_guild()
    {
        const int PlacesInNewGuild = 20;
        var ada = LogInWithHero("Ada", level: 20);
        var bo = LogInWithHero("Bo", level: 20);

        // Fill a new guild until only one place is left.
        int guild = InService(() =>
        {
            for (int number = 2; number < PlacesInNewGuild; number++)
                AddMember(number);
            return AddMember(PlacesInNewGuild).Id;
        });

        var results = await Task.WhenAll(Task.Run(() => AskToJoin(ada, guild)), Task.Run(() => AskToJoin(bo, guild)));

        Assert.Contains(JoinResult.Success, results);
        Assert.Contains(JoinResult.GuildIsFull, results);

        Guild AddMember(int number)
        {
            var player = Veterans.CreatePlayer(Service, $"Member{number}", level: 1, device: $"device{number}");
            return Guilds.JoinOrCreate(Service, player.Account, "Full");
        }
    }

    [Fact]
    public void A_player_can_have_requests_to_five_guilds()
    {
        var ada = LogInWithHero("Ada", level: 20);
        var guilds = CreateGuildsOnRequest(6);

        foreach (int guild in guilds.Take(5))
            Assert.Equal(JoinResult.Success, AskToJoin(ada, guild));

        // The sixth request is refused.
        Assert.Equal(JoinResult.AlreadyApplied, AskToJoin(ada, guilds[5]));

        // After withdrawing a request, the player can send another one.
        Assert.Equal(JoinResult.Success, Apply(ada, GuildInviteAction.Refuse, ada, guilds[0]));
        Assert.Equal(JoinResult.Success, AskToJoin(ada, guilds[5]));
    }

    [Fact]
    public void Requests_are_deleted_together_with_the_account()
    {
        var ada = LogInWithHero("Ada", level: 20);

        // The guild has not answered yet, so the request is stored.
        AskToJoin(ada, CreateGuildsOnRequest(1)[0]);

        ada.Change(KQ_API.kq_delete_account, ada.Account);

        Assert.Equal(0, InService(() => Service.Db.QueryScalar<int>($"SELECT count(*) FROM guild_application")));
    }

    [Fact]
    public void Guilds_are_ranked_by_honour_and_then_by_age()
    {
        var ada = LogInMember("Ada");

        // Ada has founded "Dawn", which has no honour either.
        AddGuild("Younger", honour: 0);
        AddGuild("Honoured", honour: 5);

        const int FirstPage = 0;
        var ranking = ada.Call(KQ_API.kq_guild_load_rank, 1, ada.Account, FirstPage);

        Assert.Equal(["Honoured", "Dawn", "Younger"], GuildNames(ranking, "table0"));

        // The reply also names the rank of the own guild.
        Assert.Equal(2, KQ_JSONCtrl.GetINT(ranking["table1"]![0], "Guild Rank"));
    }

    [Fact]
    public void The_ranking_has_pages_of_twenty_guilds_and_twenty_are_recommended()
    {
        var ada = LogInMember("Ada");
        for (int number = 1; number <= 20; number++)
            AddGuild($"Better{number}", honour: 5);

        // Pages are counted from 0, so this is the second one.
        var secondPage = ada.Call(KQ_API.kq_guild_load_rank, 1, ada.Account, 1);
        Assert.Equal(["Dawn"], GuildNames(secondPage, "table0"));
        Assert.Equal(21, KQ_JSONCtrl.GetINT(secondPage["table0"]![0], "Rank"));

        Assert.Equal(20, GuildNames(ada.Call(KQ_API.kq_guild_recommend, 1, ada.Account), "table1").Count);
    }

    /// <summary>In the first version, guilds belonged to no world and had no owner.</summary>
    [Fact]
    public void A_guild_of_the_first_version_keeps_its_members_and_gets_a_world_and_an_owner()
    {
        using var folder = new TempFolder();
        string file = Path.Combine(folder.Path, "old.db");
        var firstMigrations = Schema.Migrations.Where(step => Schema.MigrationsBeforeNames.Contains(step.Name));
        using (var oldDatabase = new Database(file, [.. firstMigrations]))
        {
            oldDatabase.Execute(
                $"INSERT INTO account (world, login_type, device, created) VALUES (2, 0, '', '2030-01-01'), (2, 0, '', '2030-01-01')"
            );
            oldDatabase.Execute($"INSERT INTO guild (name) VALUES ('WithoutMembers'), ('Dawn')");

            // Both accounts are members of "Dawn", the second guild.
            oldDatabase.Execute($"INSERT INTO guild_member (account, guild) VALUES (1, 2), (2, 2)");
        }

        using var db = new Database(file, Schema.Migrations);

        // The guild without members is gone. The other one belongs to the world of its members, and the first of them
        // owns it.
        Assert.Equal(["Dawn"], db.QueryColumn<string>($"SELECT name FROM guild"));
        Assert.Equal(2, db.QueryScalar<int>($"SELECT world FROM guild"));
        Assert.Equal(
            [(int)KQ_GuildMemberPositionType.owner, (int)KQ_GuildMemberPositionType.member],
            db.QueryColumn<int>($"SELECT position FROM guild_member ORDER BY account")
        );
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
        int requiredLevel = 0,
        int symbol = 0
    )
    {
        // The service knows the price and ignores this one.
        const int Price = 1;
        const int Type = 1;
        const int Region = 0;
        const string Description = "";
        var reply = founder.Change(
            KQ_API.kq_guild_create,
            1,
            founder.Account,
            Price,
            Uri.EscapeDataString(name),
            Type,
            symbol,
            Region,
            (int)recruiting,
            requiredLevel,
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

    private static JoinResult Apply(BarePlayer caller, GuildInviteAction action, BarePlayer player, int guild) =>
        (JoinResult)
            BarePlayer.ResultOf(caller.Change(KQ_API.kq_guild_save_invite, 1, (byte)action, player.Account, guild));

    private static bool CanFind(BarePlayer player, string name) =>
        player.Call(KQ_API.kq_guild_search, 1, Uri.EscapeDataString(name)).Rows("table0").Count == 1;

    /// <summary>Returns how many requests a player can see.</summary>
    private static int CountRequests(BarePlayer player, int guild) =>
        player.Call(KQ_API.kq_guild_load_ask, 1, guild).Rows("table0").Count;

    private static List<string> GuildNames(JsonNode reply, string table) =>
        [.. reply.Rows(table).Select(row => KQ_JSONCtrl.Get(row, "Name", ""))];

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
}
