using Orvane.Service;

namespace Orvane.Scenarios;

public partial class Player
{
    public KQ_SquareUI Town => Ask(() => (KQ_SquareUI)KQ_UIBase.a_vCurrentUI!);

    public KQ_Session Room => Ask(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM)!);

    /// <summary>Waits until the town has started up, and sends away whatever is open in it.</summary>
    public Player SettleInTown()
    {
        RunTo(KQ_Constant.m_strSceneTown);
        var town = Town;

        // In real time frames outrun a web call, so their count alone proves nothing.
        var waited = System.Diagnostics.Stopwatch.StartNew();
        for (
            int frame = 1;
            !town.HasStartedUp || !town.a_bLobbyfirstStarted || town.a_bShowsPopup || !town.EnableKeyINPUT();
            frame++
        )
        {
            if (frame >= FramesToAScene && (IsInLockstep || waited.Elapsed.TotalSeconds > 30))
                Fail("The town does not settle");
            Pass(0.05f);
            if (frame % 5 == 0 && !town.EnableKeyINPUT() && Seek("popup_wait") == null)
                Back();
        }

        return this;
    }

    /// <summary>Where in the window the unit's chest is seen.</summary>
    public Vector2 PointAt(KQ_UnitBase unit)
    {
        var seen = Town.a_vCamera3D!.Owner.Get<Camera>()!.WorldToViewport(unit.Owner.Position + Vector3.UnitY);
        return Screen.FromViewport(new Vector2(seen.X, seen.Y));
    }

    /// <summary>Presses a button of the group that folds away on the right.</summary>
    public void TapSideButton(string name)
    {
        // Left to itself the group folds at a moment that depends on how long the calls before took, perhaps under the
        // click.
        Town.FoldRightGroup(true);
        Pass(0.3f);
        Tap("more");
        Pass(0.3f);
        Tap(name);
    }
}

public sealed partial class Scenario
{
    /// <summary>
    /// A veteran who stands in the town, by day, with nothing open. His next stage will not be suggested.
    /// </summary>
    public Player StartInTown(
        string nickname = "Aldric",
        int level = 10,
        byte slot = 0,
        Action<Hero, Ledger>? prepare = null
    )
    {
        var player = StartHero(level: level, nickname: nickname, slot: slot, prepare: prepare);
        player.Ask(() => Time.DeviceNow = Service.Now);
        KQ_SquareUI.m_vPrevMyLastStage = player.SettleInTown().Town.GetMyLastStage();
        return player;
    }
}
