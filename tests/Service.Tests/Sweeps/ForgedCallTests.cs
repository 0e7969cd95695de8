using System.Net.Sockets;
using System.Text;
using Orvane.Game;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>Tests calls that the real game never makes, or never makes so often.</summary>
public sealed class ForgedCallTests : RunningService
{
    private const int Cleared = 10200;
    private const int Trial = StageIds.Trial;

    private readonly Caller caller;

    public ForgedCallTests() => caller = new Caller(Service, "Ada");

    [Fact]
    public void A_field_pays_for_the_time_that_has_passed_however_often_it_is_entered()
    {
        var row = InService(() => StageRun.FindStageData(Trial)!);
        caller.Arrange((hero, _) => hero.Record.GetStageDB(row.a_vRequired!.a_iID)!.a_iSucceeded[0]++);
        Assert.InRange(Earn(times: 50), row.a_lGoldinfo, 2 * row.a_lGoldinfo);
        Assert.Equal(0, Earn(times: 5));

        Service.Advance(TimeSpan.FromMinutes(10));
        Assert.InRange(Earn(times: 5), row.a_lGoldinfo, 2 * row.a_lGoldinfo);
        caller.Send(kq_stage_start, new { iStageID = Trial });
        Service.Advance(TimeSpan.FromMinutes(10));
        Assert.InRange(Earn(times: 1, starts: false), 10 * row.a_lGoldinfo, 15 * row.a_lGoldinfo);

        caller.Send(kq_stage_start, new { iStageID = Trial });
        Service.Advance(TimeSpan.FromDays(3));
        Assert.InRange(Earn(times: 1, starts: false), row.a_lGoldinfo, 30 * row.a_lGoldinfo);

        long Earn(int times, bool starts = true)
        {
            long before = Gold;
            for (int time = 0; time < times; time++)
            {
                if (starts)
                    caller.Send(kq_stage_start, new { iStageID = Trial });
                caller.Send(kq_save_stageresource_result, new { lExp = long.MaxValue, lGold = Gold + 10_000_000 });
            }

            return Gold - before;
        }
    }

    [Fact]
    public void Entering_a_field_again_gives_no_additional_drops()
    {
        int item = caller.Arrange(
            (hero, _) => StageRun.FindStageData(Trial)!.a_vDropGroup!.PickITEM(hero.Record.a_vClassData)!.a_iID
        );
        using var room = caller.Player.Enter(login => login.nMapID = Trial);
        int granted = 0;
        for (int entry = 0; entry < 4; entry++)
        {
            caller.Send(kq_stage_start, new { iStageID = Trial });
            for (int index = 0; index < 10; index++)
            {
                new CS_SAVESTAGEITEM_REQ
                {
                    nIndex = index,
                    iItemID = item,
                    btLevel = 1,
                }.Send(room);
                granted += room.Next<CS_SAVESTAGEITEM_ACK>().lGUID != 0 ? 1 : 0;
            }
        }

        Assert.Equal(10, granted);
    }

    [Fact]
    public void A_long_list_is_refused_or_writes_only_one_log_line()
    {
        var batches = Enumerable.Repeat(new { v3 = caller.Account }, 2000);
        Assert.Null(caller.Send(kq_item_sell, new { DATA = Caller.Rows(batches) })["DATA"]);

        caller.Send(kq_stage_start, new { iStageID = Cleared });
        var drop = Enumerable.Range(3, 12).ToDictionary(place => $"v{place}", _ => "0");
        (drop["v3"], drop["v5"]) = ($"{caller.Account}", $"{Cleared}");
        caller.Send(
            kq_stage_result_item,
            new
            {
                DATA = Caller.Rows(
                    Enumerable
                        .Range(1, 1900)
                        .Select(item => new Dictionary<string, string>(drop) { ["v7"] = $"{item}" })
                ),
            }
        );
        Assert.Equal(2, Warnings.Count);
    }

    [Fact]
    public void A_request_that_never_ends_is_aborted()
    {
        using var client = new TcpClient("127.0.0.1", Service.WebPort) { ReceiveTimeout = 60_000 };
        client.GetStream().Write(Encoding.ASCII.GetBytes("GET /function/" + new string('a', 100_000)));
        using var answer = new StreamReader(client.GetStream());
        Assert.Contains("408", answer.ReadLine());
    }

    private long Gold => caller.Arrange((_, ledger) => ledger.AmountOf(KQ_ResourceType.gold));
}
