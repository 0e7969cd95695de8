using System.Diagnostics;
using Orvane.Game;
using Orvane.Peer;
using Xunit.Abstractions;
using static Orvane.Game.GuildInviteAction;
using static Orvane.Game.GuildMemberAction;

namespace Orvane.Service.Tests;

public class GuildTests(ITestOutputHelper output) : RunningService
{
    private const int Free = 0,
        OnRequest = 1,
        ByInvitation = 2;

    [Fact]
    public void Creating_a_guild_checks_its_name_requirements_and_price()
    {
        var (ada, bo, poor) = (Veteran("Ada"), Veteran("Bo"), Veteran("Poor"));
        long gold = GoldOf(ada);
        InService(() => new Ledger(Service, poor.Account, "test").TryCharge(KQ_ResourceType.gold, gold - 9999));
        Assert.Equal(
            [-104, -2, -103, -103, -103, -103, -103, -103, -1, -1, 0, -1103, -102],
            [
                Found(Veteran("Young", 8), "Dawn"),
                Found(poor, "Dawn"),
                Found(ada, "D"),
                Found(ada, "Thirteen more"),
                Found(ada, "Da\nwn"),
                Found(ada, "\u3164\u3164"),
                Found(ada, "Dawn\u00A0Co"),
                Found(ada, "\U000E0041"),
                Found(ada, "Dawn", symbol: -1),
                Found(ada, "Dawn", level: 11),
                Found(ada, "Dawn"),
                Found(ada, "Dusk"),
                Found(bo, "DAWN"),
            ]
        );
        Assert.Equal(gold - 10_000, GoldOf(ada));
        Assert.Empty(LogIn("Far", 2).Call(KQ_API.kq_guild_search, 2, "Dawn").Rows("table0"));
        Assert.Single(bo.Call(KQ_API.kq_guild_search, 1, "dAwN").Rows("table0"));

        // The two names are the same word in composed and in decomposed Unicode.
        Assert.Equal([0, -102], [Found(bo, "새벽"), Found(Veteran("Cy"), "\u1109\u1162\u1107\u1167\u11A8")]);
        Assert.Single(ada.Call(KQ_API.kq_guild_search, 1, "\u1109\u1162\u1107\u1167\u11A8").Rows("table0"));
    }

    [Fact]
    public void Each_way_of_joining_a_guild_checks_its_conditions()
    {
        var (ada, bo, cy, di) = (Veteran("Ada"), Veteran("Bo"), Veteran("Cy"), Veteran("Di", 9));
        Assert.Equal([0, 0], [Found(ada, "Asked", OnRequest, level: 2), Found(bo, "Closed", ByInvitation)]);
        Assert.Equal(
            [-1102, -105, -105, 0, -106, -1104, -110, -110, -1103],
            [
                Apply(cy, Ask, cy, 9),
                Apply(cy, Ask, cy, 2),
                Apply(di, Ask, di, 1),
                Apply(cy, Ask, cy, 1),
                Apply(cy, Ask, cy, 1),
                Apply(cy, Accept, cy, 1),
                Apply(bo, Accept, cy, 1),
                Apply(bo, Invite, cy, 2),
                Apply(bo, Ask, bo, 1),
            ]
        );
        Assert.Empty(bo.Call(KQ_API.kq_guild_load_ask, 1, 1).Rows("table0"));
        Assert.Single(ada.Call(KQ_API.kq_guild_load_ask, 1, 1).Rows("table0"));

        Service.RunInTransaction(() => Friends.AddFriendship(Service, bo.Account, cy.Account));
        Assert.Equal(
            [0, -106, -1104, 0],
            [Apply(bo, Invite, cy, 2), Apply(bo, Invite, cy, 2), Apply(bo, Accept, cy, 2), Apply(cy, Ask, cy, 2)]
        );
        Assert.Equal("Closed", InService(() => Guild.FindByMember(Service, cy.Account)?.Name));
        Assert.Empty(ada.Call(KQ_API.kq_guild_load_ask, 1, 1).Rows("table0"));

        Assert.Equal([0, -107, -3], [Act(cy, Remove, cy, guild: 2), Apply(cy, Ask, cy, 1), Found(cy, "Mine")]);
        Service.Advance(TimeSpan.FromDays(1));
        Assert.Equal([0, 0], [Apply(cy, Ask, cy, 1), Apply(ada, Accept, cy, 1)]);
    }

    [Fact]
    public async Task Only_one_of_two_simultaneous_requests_gets_the_last_place_in_a_guild()
    {
        var (ada, bo) = (Veteran("Ada"), Veteran("Bo"));
        InService(() =>
            Enumerable
                .Range(0, 19)
                .Select(n =>
                    Guilds.JoinOrCreate(Service, Veterans.CreatePlayer(Service, $"M{n}", 1, $"d{n}").Account, "Full")
                )
                .ToList()
        );
        int[] results = await Task.WhenAll(
            Task.Run(() => Apply(ada, Ask, ada, 1)),
            Task.Run(() => Apply(bo, Ask, bo, 1))
        );
        Assert.Equal([-103, 0], results.Order());
    }

    [Fact]
    public async Task Only_one_of_two_simultaneous_founders_gets_the_guild_name_and_pays()
    {
        var (ada, bo) = (Veteran("Ada"), Veteran("Bo"));
        long gold = GoldOf(ada) + GoldOf(bo);
        int[] results = await Task.WhenAll(Task.Run(() => Found(ada, "Dawn")), Task.Run(() => Found(bo, "dawn")));
        Assert.Equal([-102, 0], results.Order());
        Assert.Equal(gold - 10_000, GoldOf(ada) + GoldOf(bo));
    }

    [Fact]
    public void A_player_can_have_five_guild_requests_which_are_deleted_with_the_account()
    {
        var ada = Veteran("Ada");
        foreach (int number in Enumerable.Range(1, 6))
            Found(Veteran($"Host{number}"), $"Inn{number}", OnRequest);
        Assert.Equal([0, 0, 0, 0, 0, -106], Enumerable.Range(1, 6).Select(guild => Apply(ada, Ask, ada, guild)));
        Assert.Equal([0, 0], [Apply(ada, Refuse, ada, 1), Apply(ada, Ask, ada, 6)]);

        Assert.Equal(0, Update(ada, KQ_API.kq_delete_account, ada.Account));
        Assert.Equal(0, InService(() => Service.Db.QueryScalar<int>($"SELECT count(*) FROM guild_application")));
    }

    [Fact]
    public void Guild_rights_depend_on_the_stored_position_and_there_is_always_one_master()
    {
        var (ada, bo, cy, stranger) = (Member("Ada"), Member("Bo"), Member("Cy"), Veteran("Di"));
        Assert.Equal(
            [-110, -110, -1104, -110, -110, -110, 0, -110, 0, -110, -110, -110, 0],
            [
                Act(stranger, Remove, bo),
                Act(bo, Remove, cy),
                Act(ada, Remove, stranger),
                Act(ada, Remove, ada),
                Act(ada, Appoint, bo, 200),
                Act(ada, Appoint, bo, 7),
                Act(ada, Appoint, bo, 100),
                Act(bo, Remove, cy),
                Act(ada, Appoint, bo, 200),
                Act(bo, Remove, ada),
                Act(bo, Appoint, cy, 255),
                Act(cy, Succeed, cy, 255),
                Act(ada, Appoint, cy, 255),
            ]
        );
        Assert.Equal(["Cy 255", "Bo 200", "Ada 0"], Members());

        Service.Advance(TimeSpan.FromDays(7));
        Assert.Equal([0, 0], [Act(ada, Succeed, ada, 255), Act(bo, Remove, cy)]);
        Assert.Equal(["Ada 255", "Bo 200"], Members());
        Assert.Equal([0, 0, -1102], [Act(bo, Remove, bo), Act(ada, Remove, ada), Apply(stranger, Ask, stranger, 1)]);

        IEnumerable<string> Members() =>
            stranger
                .Call(KQ_API.kq_guild_load_member, 1, 1, 0)
                .Rows("table0")
                .Select(row => $"{KQ_JSONCtrl.Get(row, "Name", "")} {KQ_JSONCtrl.GetINT(row, "Grade")}");
    }

    [Fact]
    public void Guild_notices_are_written_by_the_service_and_wait_only_briefly_for_the_acting_client()
    {
        var (ada, bo) = (Member("Ada"), Member("Bo"));
        var (adas, bos) = (Enter(ada), Enter(bo));
        Assert.Equal(0, Act(ada, Appoint, bo, 100));
        new CS_GUILD_REQ
        {
            btAction = 2,
            lTarget = bo.Account,
            iValue = 255,
        }.Send(bos);
        Assert.Empty(bos.Drain());

        new CS_GUILD_REQ
        {
            btAction = 2,
            lTarget = 77,
            iValue = 255,
            strName = "Forged",
        }.Send(adas);
        var notice = bos.Next<CS_GUILD_ACK>();
        Assert.Equal((bo.Account, 100, "Bo"), (notice.lTarget, notice.iValue, notice.strName));

        Assert.Equal(0, Act(ada, Remove, bo));
        Assert.Empty(bos.Drain());
        Service.Advance(TimeSpan.FromSeconds(3));
        Assert.Equal(6, bos.Next<CS_GUILD_ACK>().btAction);
        bos.AwaitClose();
        Assert.NotEqual(0, Enter(bo).Login.nResult);

        static BareSession Enter(BarePlayer player) =>
            player.Enter(login => (login.eType, login.nGroupID) = (GROUP_TYPE.CHAT_GUILD, 1));
    }

    [Fact]
    public void Cleared_runs_earn_guild_honour_and_skill_points_which_give_growth_bonuses()
    {
        var ada = Member("Ada");
        Run(19, KQ_StageResult.Perfect);
        Run(0, KQ_StageResult.Count);
        Assert.Equal((19, 3), Standing());
        Run(0, KQ_StageResult.NotBad);
        Assert.Equal((20, 6), Standing());

        Assert.Equal(
            [-110, -103, 0, 0, 0, 0, 0, 0, -103],
            [Raise(1), Act(ada, ResetSkills, ada), .. Enumerable.Repeat(3, 7).Select(Raise)]
        );
        Assert.Equal(
            [4, 0, 12],
            [Bonus(KQ_ItemTabType.weapon), Bonus(KQ_ItemTabType.sub_weapon), Bonus(KQ_ItemTabType.armor)]
        );
        Assert.Equal(0, Act(ada, ResetSkills, ada));
        Assert.Equal(((20, 6), 0), (Standing(), Bonus(KQ_ItemTabType.armor)));

        int Raise(int kind) => Update(ada, KQ_API.kq_guild_save_member, 1, (byte)RaiseSkill, 1, ada.Account, 0, kind);

        (int, int) Standing() =>
            InService(() =>
                Guild.FindByMember(Service, ada.Account) is var guild ? (guild!.Honour, guild.Points) : default
            );

        void Run(int sweeps, KQ_StageResult result) =>
            InService(() =>
                StageRun
                    .StartWithoutCharging(
                        Hero.FindCurrent(Service, ada.Account)!,
                        StageRun.FindStageData(10100)!,
                        sweeps
                    )
                    .End(new Ledger(Service, ada.Account, "test"), result)
            );

        float Bonus(KQ_ItemTabType tab) =>
            InService(() =>
            {
                var asked = new GrowthBonusRequested(Hero.FindCurrent(Service, ada.Account)!, tab);
                Events.Raise(asked);
                return asked.Bonus.Skill;
            });
    }

    [Fact]
    public void Guild_settings_can_be_changed_five_times_a_day()
    {
        var (ada, bo) = (Member("Ada"), Member("Bo"));
        Assert.Equal(
            [-1, -3, 0, 0, 0, 0, 0, -2],
            [Save(bo, "x"), Save(ada, new string('x', 121)), .. Enumerable.Repeat("x", 6).Select(x => Save(ada, x))]
        );
        Service.Advance(TimeSpan.FromDays(1));
        Assert.Equal(0, Save(ada, "one\\ntwo"));
        Assert.Equal(
            "one\ntwo",
            KQ_JSONCtrl.Get(bo.Call(KQ_API.kq_guild_load, 1, bo.Account)["table1"]![0], "Description", "")
        );

        int Save(BarePlayer who, string text) =>
            Update(who, KQ_API.kq_guild_save_information, 1, who.Account, 1, 1, 1, Uri.EscapeDataString(text));
    }

    [Fact]
    public void The_guild_notice_board_keeps_three_pinned_and_a_hundred_other_posts_for_members_only()
    {
        var (ada, bo, stranger) = (Member("Ada"), Member("Bo"), Veteran("Cy"));
        Assert.Empty(Save(bo, 0, pinned: true));
        Assert.Empty(Save(stranger, 0));
        for (int post = 1; post <= 9; post++)
            Save(post <= 4 ? ada : bo, post, pinned: post <= 4);
        Assert.Equal([4, 3, 2, 9, 8, 7, 6], Page(bo, int.MaxValue));
        Assert.Equal([5, 1], Page(bo, 6));
        Assert.Empty(Page(stranger, int.MaxValue));

        Assert.Contains(4, Save(bo, 4, delete: true));
        Assert.DoesNotContain(9, Save(bo, 9, delete: true));
        Assert.DoesNotContain(8, Save(ada, 8, delete: true));
        for (int post = 10; post <= 110; post++)
            Save(bo, post);
        Assert.Equal([4, 3, 2, 110], Page(bo, int.MaxValue).Take(4));
        Assert.Equal([14], Page(bo, 15));

        static List<int> Numbers(JsonNode reply) =>
            [.. reply.Rows("table0").Select(row => KQ_JSONCtrl.GetINT(row, "SeqNo"))];

        static List<int> Page(BarePlayer who, int below) =>
            Numbers(who.Call(KQ_API.kq_load_guild_notice_1, 1, who.Account, below));

        static List<int> Save(BarePlayer who, int post, bool pinned = false, bool delete = false) =>
            Numbers(
                who.Call(
                    KQ_API.kq_save_guild_notice_1,
                    1,
                    who.Account,
                    delete ? 1 : 0,
                    post,
                    pinned ? 0 : 1,
                    $"t{post}",
                    "words"
                )
            );
    }

    [Fact]
    public void A_thousand_guilds_are_ranked_by_honour_and_then_by_age()
    {
        var ada = Member("Ada");
        InService(() =>
            Service.Db.Execute(
                $"""
                WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 999)
                INSERT INTO guild (world, name, honour, created, changed) SELECT 1, 'G' || i, i / 2, {Service.Now}, {Service.Now} FROM n
                """
            )
        );
        var reply = Timed(KQ_API.kq_guild_load_rank, 1, ada.Account, 49);
        Assert.Equal(
            ["G2", "G3", "Dawn", "G1"],
            reply.Rows("table0").TakeLast(4).Select(row => KQ_JSONCtrl.Get(row, "Name", ""))
        );
        Assert.Equal(
            (1000, 999),
            (KQ_JSONCtrl.GetINT(reply["table0"]![19], "Rank"), KQ_JSONCtrl.GetINT(reply["table1"]![0], "Guild Rank"))
        );
        Assert.Equal(20, Timed(KQ_API.kq_guild_recommend, 1, ada.Account).Rows("table1").Count);

        JsonNode Timed(KQ_API call, params object[] values)
        {
            var best = Enumerable
                .Range(0, 10)
                .Min(_ =>
                {
                    long began = Stopwatch.GetTimestamp();
                    ada.Call(call, values);
                    return Stopwatch.GetElapsedTime(began);
                });
            output.WriteLine($"{call}: {best.TotalMilliseconds:F1} ms");
            return ada.Call(call, values);
        }
    }

    [Fact]
    public void A_guild_from_before_worlds_existed_keeps_its_members_and_gets_a_master()
    {
        using var folder = new TempFolder();
        string file = Path.Combine(folder.Path, "old.db");
        using (
            var old = new Database(
                file,
                [.. Schema.Migrations.Where(step => Schema.MigrationsBeforeNames.Contains(step.Name))]
            )
        )
        {
            old.Execute(
                $"INSERT INTO account (world, login_type, device, created) VALUES (2, 0, '', '2030-01-01'), (2, 0, '', '2030-01-01')"
            );
            old.Execute($"INSERT INTO guild (name) VALUES ('Empty'), ('Dawn')");
            old.Execute($"INSERT INTO guild_member (account, guild) VALUES (1, 2), (2, 2)");
        }

        using var db = new Database(file, Schema.Migrations);
        Assert.Equal(
            ["Dawn 2 255", "Dawn 2 0"],
            db.QueryColumn<string>(
                $"""
                SELECT name || ' ' || world || ' ' || position FROM guild LEFT JOIN guild_member ON guild = id ORDER BY account
                """
            )
        );
    }

    private BarePlayer Veteran(string name, int level = 20)
    {
        var player = LogInWithHero(name, level);
        return player;
    }

    private BarePlayer Member(string name)
    {
        var player = Veteran(name);
        InService(() => Guilds.JoinOrCreate(Service, player.Account, "Dawn"));
        return player;
    }

    private long GoldOf(BarePlayer player) => AmountOf(player.Account, KQ_ResourceType.gold);

    private static int Update(BarePlayer who, KQ_API call, params object[] values) =>
        BarePlayer.ResultOf(who.Change(call, values));

    private int Found(BarePlayer who, string name, int type = Free, int level = 0, int symbol = 0) =>
        Update(
            who,
            KQ_API.kq_guild_create,
            1,
            who.Account,
            1,
            Uri.EscapeDataString(name),
            1,
            symbol,
            0,
            type,
            level,
            ""
        );

    private int Apply(BarePlayer who, GuildInviteAction action, BarePlayer whom, int guild) =>
        Update(who, KQ_API.kq_guild_save_invite, 1, (byte)action, whom.Account, guild);

    private int Act(BarePlayer who, GuildMemberAction action, BarePlayer whom, int position = 0, int guild = 1) =>
        Update(who, KQ_API.kq_guild_save_member, 1, (byte)action, guild, whom.Account, position, 0);
}
