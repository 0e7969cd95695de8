using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>
/// Tests that a run costs nothing if its stage has never opened, for example because the reply to the start was lost.
/// </summary>
public sealed class LostReplyRefundTests : RunningService
{
    private const int Adventure = 10200;

    private readonly Caller caller;

    public LostReplyRefundTests() => caller = new Caller(Service, "Ada");

    [Fact]
    public void The_price_of_a_run_comes_back_at_the_next_login_unless_the_stage_has_opened()
    {
        long keysBefore = AmountOf(caller.Account, kaya_key);

        // A run in the tower costs a key.
        StartTower();
        Assert.Equal(keysBefore - 1, AmountOf(caller.Account, kaya_key));

        // The stage has not opened, so the player starts the game again.
        caller.Player.LogIn();
        Assert.Equal(keysBefore, AmountOf(caller.Account, kaya_key));

        // This time, the stage opens: every stage loads the hero's buffs when it does.
        StartTower();
        caller.Send(kq_load_buffs);
        caller.Player.LogIn();
        Assert.Equal(keysBefore - 1, AmountOf(caller.Account, kaya_key));
    }

    [Fact]
    public void The_price_of_a_run_that_has_not_opened_comes_back_when_the_next_one_starts()
    {
        long keysBefore = AmountOf(caller.Account, kaya_key);

        // The player pays a key for the tower, but its stage does not open. So the player starts an adventure, which
        // costs no key.
        StartTower();
        var adventure = caller.Send(kq_stage_start, new { iStageID = Adventure });

        Assert.Equal(ResultCode.Success, BarePlayer.ResultOf(adventure));
        Assert.Equal(keysBefore, AmountOf(caller.Account, kaya_key));
    }

    /// <summary>Starts a run in the tower, which costs a key.</summary>
    private void StartTower()
    {
        var reply = caller.Send(kq_pve_stage_start, new { iStageID = StageIds.TowerFloor, iRate = 1 });
        Assert.Equal(ResultCode.Success, BarePlayer.ResultOf(reply));
    }
}
