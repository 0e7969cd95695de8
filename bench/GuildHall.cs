using Orvane.Game;
using Orvane.Service;
using Orvane.Testing;
using Orvane.Wire;

namespace Orvane.Bench;

/// <summary>
/// The guild screen in a world with 1,000 guilds of 20 members. A page of the ranking and a list of recommended guilds
/// must each take less than 20 ms. The screen must open within half a second, including its web calls but not the
/// drawing. Its frames must then allocate no memory.
/// </summary>
public sealed class GuildHall : Topic
{
    private const int GuildCount = 1000;

    /// <summary>Creates the guilds, and measures the web calls, the opening of the screen and its frames.</summary>
    public override void Run()
    {
        using var folder = new TempFolder();
        using var service = new LocalService(folder.Path, Repository.BuiltContent);
        using var game = BenchGame.Against(service);
        var account = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;
        AccountLoad.CreatePlayer(game, account);
        account.ResetSlotIndex(0);
        KQ_ResMGR.a_inst.a_CheckGuildExplanation = true;
        long ownAccount = account.a_lSerialNO;
        string world = account.a_strGameDB;
        service.RunInTransaction(() => CreateGuilds(service, ownAccount, int.Parse(world)));

        using var http = new HttpClient(new SocketsHttpHandler { UseProxy = false });
        http.DefaultRequestHeaders.Add(CallTable.DeviceHeader, Device.Current.Id);
        MeasureList(
            "the last page of the ranking",
            "table0",
            KQ_API.kq_guild_load_rank,
            world,
            ownAccount,
            GuildCount / RankPage.Length - 1
        );
        MeasureList("a recommendation", "table1", KQ_API.kq_guild_recommend, world, ownAccount);

        service.RunInTransaction(() => Guilds.JoinOrCreate(service, ownAccount, "Guild 1"));
        Measure(
            "open the screen, until its 20 members are listed",
            () =>
            {
                var previousScreen = KQ_GuildUI.Current;
                Scenes.Load(KQ_Constant.m_strSceneGuild);
                game.WaitFor(() =>
                    KQ_GuildUI.Current is { } screen
                    && screen != previousScreen
                    && account.IsSyncAPI()
                    && screen.a_vCurrView?.a_vCurrInnerFrame is KQ_GuildManagementInnerFrame { m_vList.Count: 20 }
                );
            },
            callsPerRound: 1
        );
        Measure("a frame of it", () => game.Step());

        void MeasureList(string what, string table, KQ_API call, params object[] values)
        {
            int rowCount = JsonNode.Parse(Load())!.Rows(table).Count;
            if (rowCount != RankPage.Length)
                throw new InvalidOperationException($"No full list came for: {what}.");

            Measure(what, () => Load(), callsPerRound: 10);

            string Load() =>
                http.GetStringAsync(CallTable.Address(service.Address, call, values)).GetAwaiter().GetResult();
        }
    }

    /// <summary>Creates guilds with 19 members each, so that one more can join.</summary>
    private static void CreateGuilds(LocalService service, long ownAccount, int world)
    {
        const int membersPerGuild = 19;
        const int differentHonours = 5000;

        service.Db.Execute(
            $"""
            WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < {GuildCount * membersPerGuild})
            INSERT INTO account (world, login_type, nickname, device, slot, created, last_login)
            SELECT {world}, 0, 'Hero' || i, '', 0, {service.Now}, {service.Now} FROM n
            """
        );
        service.Db.Execute(
            $"INSERT INTO character (account, slot, class) SELECT serial, 0, 1 FROM account WHERE serial > {ownAccount}"
        );
        service.Db.Execute(
            $"""
            WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < {GuildCount})
            INSERT INTO guild (id, world, name, honour, created, changed)
            SELECT i, {world}, 'Guild ' || i, i * 37 % {differentHonours}, {service.Now}, {service.Now} FROM n
            """
        );

        // The new accounts have consecutive serial numbers, and join the guilds in turn. So the first of them are in
        // different guilds, and become the owners.
        long lastOwner = ownAccount + GuildCount;
        var owner = KQ_GuildMemberPositionType.owner;
        service.Db.Execute(
            $"""
            INSERT INTO guild_member (account, guild, position, joined)
            SELECT serial, 1 + serial % {GuildCount}, iif(serial <= {lastOwner}, {owner}, 0), {service.Now}
            FROM account WHERE serial > {ownAccount}
            """
        );
    }
}
