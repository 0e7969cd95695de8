using System.Net.Sockets;
using System.Text;
using Orvane.Game;
using Orvane.Peer;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>Tests calls that the real game never makes, or never makes so often.</summary>
public sealed class ForgedCallTests : RunningService
{
    private const int Field = StageIds.Trial;

    private readonly Caller caller;

    public ForgedCallTests() => caller = new Caller(Service, "Ada");

    private long Gold => caller.ChangeAccount((_, ledger) => ledger.AmountOf(KQ_ResourceType.gold));

    /// <summary>
    /// A field pays gold for each minute that the player spends there, and for the first one at once. This player's
    /// game always claims far too much gold, so it gets the most that the service allows.
    /// </summary>
    [Fact]
    public void Entering_a_field_again_and_again_pays_no_more_than_staying_there()
    {
        long usualGoldPerMinute = UnlockField();

        // The service does not see the fight, so it allows a little more than players usually earn.
        long goldOfFirstMinute = EarnGoldByShortVisits(count: 1);
        Assert.InRange(goldOfFirstMinute, usualGoldPerMinute, 2 * usualGoldPerMinute);

        // No time has passed since then, so there is nothing more to earn.
        Assert.Equal(0, EarnGoldByShortVisits(count: 50));

        // The player is not in the field for the next ten minutes. So again, only the first minute of a visit is paid.
        Service.AdvanceClock(TimeSpan.FromMinutes(10));
        Assert.Equal(goldOfFirstMinute, EarnGoldByShortVisits(count: 5));
    }

    [Fact]
    public void A_field_pays_for_the_minutes_that_the_player_has_spent_there_but_not_for_days()
    {
        UnlockField();
        long goldPerMinute = EarnGoldByShortVisits(count: 1);

        // The first minute has just been paid, so only the ten minutes after it count.
        EnterField();
        Service.AdvanceClock(TimeSpan.FromMinutes(10));
        Assert.Equal(10 * goldPerMinute, LeaveAndClaimTooMuchGold());

        // Nobody fights for three days, so the service pays only for about 15 minutes, and never for more than 20.
        EnterField();
        Service.AdvanceClock(TimeSpan.FromDays(3));
        Assert.InRange(LeaveAndClaimTooMuchGold(), goldPerMinute, 20 * goldPerMinute);
    }

    /// <summary>In a field, ten items can drop at once, and then one in each minute.</summary>
    [Fact]
    public void Entering_a_field_again_gives_no_additional_drops()
    {
        // The game reports each drop to the room of the field.
        using var room = caller.Player.EnterRoom(login => login.nMapID = Field);

        EnterField();
        Assert.Equal(10, ReportTenDropsAndCountGranted(room));

        // No time has passed since then, so the player gets no more items.
        EnterField();
        Assert.Equal(0, ReportTenDropsAndCountGranted(room));
        EnterField();
        Assert.Equal(0, ReportTenDropsAndCountGranted(room));
    }

    [Fact]
    public void A_list_with_thousands_of_items_to_sell_is_refused()
    {
        // No real game sends such a list, because the bag is much smaller. The column "v3" is the seller's account.
        var items = Enumerable.Repeat(new { v3 = caller.Account }, 2000);

        var reply = caller.Send(kq_item_sell, new { DATA = Caller.Rows(items) });

        // Otherwise, the reply would have a result for each item.
        Assert.Null(reply["DATA"]);
        // The refusal is logged.
        Assert.Single(Warnings);
    }

    [Fact]
    public void A_long_list_of_invalid_drops_writes_only_one_line_into_the_log()
    {
        caller.Send(kq_stage_start, new { iStageID = StageIds.Adventure });

        // The stage has dropped none of these items, so every row is invalid. A longer list would be refused at once.
        var inventedDrops = Enumerable.Range(1, 1900).Select(CreateDrop);
        caller.Send(kq_stage_result_item, new { DATA = Caller.Rows(inventedDrops) });

        Assert.Single(Warnings);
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
        caller.ChangeAccount((hero, _) => hero.Record.GetStageDB(stage.a_vRequired!.a_iID)!.a_iSucceeded[0]++);
        return stage.a_lGoldinfo;
    }

    private void EnterField() => caller.Send(kq_stage_start, new { iStageID = Field });

    /// <summary>Leaves the field with a report of far too much gold. Returns how much the service has paid.</summary>
    private long LeaveAndClaimTooMuchGold()
    {
        long goldBefore = Gold;
        caller.Send(kq_save_stageresource_result, new { lExp = long.MaxValue, lGold = goldBefore + 10_000_000 });
        return Gold - goldBefore;
    }

    /// <summary>
    /// Enters the field several times, and leaves it at once. Returns how much gold the service has paid for that.
    /// </summary>
    private long EarnGoldByShortVisits(int count)
    {
        long earnedGold = 0;
        for (int visit = 0; visit < count; visit++)
        {
            EnterField();
            earnedGold += LeaveAndClaimTooMuchGold();
        }

        return earnedGold;
    }

    /// <summary>
    /// Reports ten items that can drop in the field. Returns how many of them the service has granted.
    /// </summary>
    private int ReportTenDropsAndCountGranted(BareSession room)
    {
        int item = caller.ChangeAccount(
            (hero, _) => StageRun.FindStageData(Field)!.a_vDropGroup!.PickITEM(hero.Record.a_vClassData)!.a_iID
        );
        int grantedItems = 0;
        for (int drop = 0; drop < 10; drop++)
        {
            new CS_SAVESTAGEITEM_REQ
            {
                nIndex = drop,
                iItemID = item,
                btLevel = 1,
            }.Send(room);
            bool isGranted = room.Receive<CS_SAVESTAGEITEM_ACK>().lGUID != 0;
            if (isGranted)
                grantedItems++;
        }

        return grantedItems;
    }

    /// <summary>Creates a row that reports a drop of the adventure stage.</summary>
    private Dictionary<string, string> CreateDrop(int item)
    {
        // A row has the columns "v3" to "v14". Only the account, the stage and the item matter here.
        var row = Enumerable.Range(3, 12).ToDictionary(number => $"v{number}", _ => "0");
        row["v3"] = $"{caller.Account}";
        row["v5"] = $"{StageIds.Adventure}";
        row["v7"] = $"{item}";
        return row;
    }
}
