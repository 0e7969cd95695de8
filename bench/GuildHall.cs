using Orvane.Game;
using Orvane.Service;
using Orvane.Testing;
using Orvane.Wire;

namespace Orvane.Bench;

/// <summary>
/// Among 1,000 guilds of 20 members, a ranking page and a recommendation may each take 20 ms. The screen of one of them
/// must open in under half a second, with its calls but without drawing, and make no garbage at rest.
/// </summary>
public sealed class GuildHall : Topic
{
    private const int GuildCount = 1000;

    public override void Run()
    {
        using var folder = new TempFolder();
        using var service = new LocalService(folder.Path, Repository.BuiltContent);
        using var game = BenchGame.Against(service);
        var account = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;
        AccountLoad.CreatePlayer(game, account);
        account.ResetSlotIndex(0);
        KQ_ResMGR.a_inst.a_CheckGuildExplanation = true;
        var (own, world) = (account.a_lSerialNO, account.a_strGameDB);
        service.RunInTransaction(() => Found(service, own, int.Parse(world)));

        using var http = new HttpClient(new SocketsHttpHandler { UseProxy = false });
        http.DefaultRequestHeaders.Add(CallTable.DeviceHeader, Device.Current.Id);
        List(
            "the last page of the ranking",
            "table0",
            KQ_API.kq_guild_load_rank,
            world,
            own,
            GuildCount / RankPage.Length - 1
        );
        List("a recommendation", "table1", KQ_API.kq_guild_recommend, world, own);

        service.RunInTransaction(() => Guilds.Admit(service, own, "Guild 1"));
        Measure(
            "open the screen, until its 20 members are listed",
            () =>
            {
                var before = KQ_GuildUI.Current;
                Scenes.Load(KQ_Constant.m_strSceneGuild);
                game.WaitFor(() =>
                    KQ_GuildUI.Current is { } screen
                    && screen != before
                    && account.IsSyncAPI()
                    && screen.a_vCurrView?.a_vCurrInnerFrame is KQ_GuildManagementInnerFrame { m_vList.Count: 20 }
                );
            },
            callsARound: 1
        );
        Measure("a frame of it", () => game.Step());

        void List(string what, string table, KQ_API call, params object[] values)
        {
            string Ask() =>
                http.GetStringAsync(CallTable.Address(service.Address, call, values)).GetAwaiter().GetResult();
            if (JsonNode.Parse(Ask())![table]?.Count != RankPage.Length)
                throw new InvalidOperationException($"No full list came for: {what}.");
            Measure(what, () => Ask(), 10);
        }
    }

    /// <summary>Each with one place left.</summary>
    private static int Found(LocalService service, long own, int world)
    {
        service.Db.Execute(
            $"""
            WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < {GuildCount * 19})
            INSERT INTO account (world, login_type, nickname, device, slot, created, last_login)
            SELECT {world}, 0, 'Hero' || i, '', 0, {service.Now}, {service.Now} FROM n
            """
        );
        service.Db.Execute(
            $"INSERT INTO character (account, slot, class) SELECT serial, 0, 1 FROM account WHERE serial > {own}"
        );
        service.Db.Execute(
            $"""
            WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < {GuildCount})
            INSERT INTO guild (id, world, name, honour, created, changed)
            SELECT i, {world}, 'Guild ' || i, i * 37 % 5000, {service.Now}, {service.Now} FROM n
            """
        );
        return service.Db.Execute(
            $"""
            INSERT INTO guild_member (account, guild, position, joined)
            SELECT serial, 1 + serial % {GuildCount}, iif(serial <= {own + GuildCount}, 255, 0), {service.Now}
            FROM account WHERE serial > {own}
            """
        );
    }
}
