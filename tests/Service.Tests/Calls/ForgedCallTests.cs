using System.Net.Sockets;
using System.Text;
using Orvane.Game;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>Tests calls that the real game never makes, or never makes so often.</summary>
public sealed class ForgedCallTests : RunningService
{
    private const int Field = StageIds.Trial;

    private readonly Caller caller;

    public ForgedCallTests() => caller = new Caller(Service, "Ada");

    private long Gold => caller.Arrange((_, ledger) => ledger.AmountOf(KQ_ResourceType.gold));

    [Fact]
    public void Entering_a_field_again_and_again_pays_no_more_than_staying_there()
    {
        // A field pays gold for the time that the player spends there. At the end of each visit, the game claims far
        // too much.
        long goldPerMinute = UnlockField();

        // The first minute is paid at once. The other 49 visits bring hardly anything more.
        Assert.InRange(EarnGoldByEntering(times: 50), goldPerMinute, 2 * goldPerMinute);

        // No time has passed since then, so there is nothing more to earn.
        Assert.Equal(0, EarnGoldByEntering(times: 5));

        // The player has spent the ten minutes elsewhere, so only the first minute after the entry counts.
        Service.Advance(TimeSpan.FromMinutes(10));
        Assert.InRange(EarnGoldByEntering(times: 5), goldPerMinute, 2 * goldPerMinute);
    }

    [Fact]
    public void A_field_pays_for_the_time_that_the_player_has_spent_there_but_not_for_days()
    {
        // At the end of each visit, the game claims far too much gold. The service pays only what is possible.
        long goldPerMinute = UnlockField();

        // The first minute is paid at once, so take it before the measurement.
        EarnGoldByEntering(times: 1);

        EnterField();
        Service.Advance(TimeSpan.FromMinutes(10));

        // The limit for ten minutes is a little higher than what players usually earn in that time.
        Assert.InRange(ClaimTooMuchGold(), 10 * goldPerMinute, 15 * goldPerMinute);

        EnterField();
        Service.Advance(TimeSpan.FromDays(3));

        // Three days pay no more than half an hour.
        Assert.InRange(ClaimTooMuchGold(), goldPerMinute, 30 * goldPerMinute);
    }

    [Fact]
    public void Entering_a_field_again_gives_no_additional_drops()
    {
        const int MaxDrops = 10;

        // This item can drop in the field for the class of the hero.
        int item = caller.Arrange(
            (hero, _) => StageRun.FindStageData(Field)!.a_vDropGroup!.PickITEM(hero.Record.a_vClassData)!.a_iID
        );
        using var room = caller.Player.Enter(login => login.nMapID = Field);

        int grantedItems = 0;

        // The player enters the field four times, and reports ten drops each time.
        for (int entry = 0; entry < 4; entry++)
        {
            EnterField();
            for (int drop = 0; drop < MaxDrops; drop++)
            {
                new CS_SAVESTAGEITEM_REQ
                {
                    nIndex = drop,
                    iItemID = item,
                    btLevel = 1,
                }.Send(room);
                bool isGranted = room.Next<CS_SAVESTAGEITEM_ACK>().lGUID != 0;
                if (isGranted)
                    grantedItems++;
            }
        }

        // Ten items can drop at once, and then one in each minute. No time has passed in this test.
        Assert.Equal(MaxDrops, grantedItems);
    }

    [Fact]
    public void A_list_with_thousands_of_rows_is_refused()
    {
        // The real game never sells so many items at once, because the bag is much smaller. Each row names the account
        // as "v3".
        var items = Enumerable.Repeat(new { v3 = caller.Account }, 2000);

        var reply = caller.Send(kq_item_sell, new { DATA = Caller.Rows(items) });

        // Otherwise, the reply would have a result for each row.
        Assert.Null(reply["DATA"]);
        // The service also writes a warning into its log.
        Assert.Single(Warnings);
    }

    [Fact]
    public void Invalid_rows_of_a_long_list_write_only_one_log_line()
    {
        caller.Send(kq_stage_start, new { iStageID = StageIds.Adventure });

        // The stage has dropped none of these items. The list is just short enough to be read.
        var inventedDrops = Enumerable.Range(1, 1900).Select(CreateDrop);
        caller.Send(kq_stage_result_item, new { DATA = Caller.Rows(inventedDrops) });

        // There is one line for all 1900 rows.
        Assert.Single(Warnings);

        Dictionary<string, string> CreateDrop(int item)
        {
            // A row has the members v3 to v14. Only the account, the stage and the item matter here.
            var row = Enumerable.Range(3, 12).ToDictionary(number => $"v{number}", _ => "0");
            row["v3"] = $"{caller.Account}";
            row["v5"] = $"{StageIds.Adventure}";
            row["v7"] = $"{item}";
            return row;
        }
    }

    [Fact]
    public void A_request_that_never_ends_is_aborted()
    {
        using var client = new TcpClient("127.0.0.1", Service.WebPort) { ReceiveTimeout = 60_000 };

        // The request stops in the middle of its first line, and nothing follows.
        client.GetStream().Write(Encoding.ASCII.GetBytes("GET /function/" + new string('a', 100_000)));

        const string RequestTimeout = "408";
        using var reply = new StreamReader(client.GetStream());
        Assert.Contains(RequestTimeout, reply.ReadLine());
    }

    /// <summary>Unlocks the field for the hero. Returns how much gold players usually earn there in a minute.</summary>
    private long UnlockField()
    {
        var stage = InService(() => StageRun.FindStageData(Field)!);
        caller.Arrange((hero, _) => hero.Record.GetStageDB(stage.a_vRequired!.a_iID)!.a_iSucceeded[0]++);
        return stage.a_lGoldinfo;
    }

    private void EnterField() => caller.Send(kq_stage_start, new { iStageID = Field });

    /// <summary>Reports far too much gold at the end of the visit. Returns how much the service has paid.</summary>
    private long ClaimTooMuchGold()
    {
        long goldBefore = Gold;
        caller.Send(kq_save_stageresource_result, new { lExp = long.MaxValue, lGold = goldBefore + 10_000_000 });
        return Gold - goldBefore;
    }

    private long EarnGoldByEntering(int times)
    {
        long earnedGold = 0;
        for (int time = 0; time < times; time++)
        {
            EnterField();
            earnedGold += ClaimTooMuchGold();
        }

        return earnedGold;
    }
}
