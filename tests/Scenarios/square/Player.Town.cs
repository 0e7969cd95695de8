using Orvane.Service;

namespace Orvane.Scenarios;

public partial class Player
{
    public KQ_SquareUI Town => InGame(() => (KQ_SquareUI)KQ_UIBase.a_vCurrentUI!);

    public KQ_Session Room => InGame(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM)!);

    public bool IsInTown => InGame(() => KQ_UIBase.a_vCurrentUI is KQ_SquareUI);

    /// <summary>Waits until the game has loaded the town. The player presses nothing.</summary>
    public Player WaitForTown() => WaitForScene(KQ_Constant.m_strSceneTown);

    /// <summary>Waits until the town has started up, and closes all windows that have opened.</summary>
    public Player ArriveInTown()
    {
        WaitForScene(KQ_Constant.m_strSceneTown);
        var town = Town;

        // In real time many frames pass during a web call, so the timeout needs a clock in addition to the frame count.
        var waited = System.Diagnostics.Stopwatch.StartNew();
        for (
            int frame = 1;
            !town.HasStartedUp || !town.a_bLobbyfirstStarted || town.a_bShowsPopup || !town.EnableKeyINPUT();
            frame++
        )
        {
            if (frame >= FramesToAScene && (IsInLockstep || waited.Elapsed.TotalSeconds > 30))
                Fail("The town does not settle");
            Wait(0.05f);
            if (frame % 5 != 0 || town.EnableKeyINPUT() || Find("popup_wait") != null)
                continue;

            // The messages of tutorials ignore Escape, and so do extra rewards.
            if (Find("popup_Message_ctrl") != null)
                Press(Key.Enter);
            else if (Find("popup_extra_reward") != null)
                Tap(CanTap("popup_extra_reward/skip") ? "popup_extra_reward/skip" : "popup_extra_reward/ok");
            else
                PressEscape();
        }

        return this;
    }

    /// <summary>Challenges another player in town to a live duel, and waits for the message that says so.</summary>
    public void ChallengeToDuel(Player opponent)
    {
        long account = opponent.Account.a_lSerialNO;
        Town.a_vTopMenu!.SendCS_RTDuel_Invite(account);
        WaitFor(() => Find("popup_msgbox") != null);
    }

    /// <summary>Invites a player, who is in town, into the stage in which this one fights.</summary>
    public void InviteToFight(Player guest)
    {
        long account = guest.Account.a_lSerialNO;
        Room.SendCS_FRIENDINVITE_REQ(account);
    }

    /// <summary>Returns the screen position of the unit's chest.</summary>
    public Vector2 ScreenPositionOf(KQ_UnitBase unit)
    {
        var seen = Town.a_vCamera3D!.Owner.Get<Camera>()!.WorldToViewport(unit.Owner.Position + Vector3.UnitY);
        return Screen.FromViewport(new Vector2(seen.X, seen.Y));
    }

    /// <summary>Presses a button of the folding group on the right side of the town.</summary>
    public void TapSideButton(string name)
    {
        // The group also folds by itself after a while, which could happen just before the click. Fold it first, so
        // that it stays open long enough.
        Town.FoldRightGroup(bFolded: true);
        Wait(0.3f);
        Tap("more");
        Wait(0.3f);
        Tap(name);
    }
}

public sealed partial class Scenario
{
    /// <summary>
    /// Starts a veteran player in the town, by day and with no window open. The town won't suggest the next stage.
    /// </summary>
    public Player StartInTown(
        string nickname = "Aldric",
        int level = 10,
        byte slot = 0,
        Action<Hero, Ledger>? prepare = null
    )
    {
        var player = StartHero(level: level, nickname: nickname, slot: slot, prepare: prepare);
        player.InGame(() => Time.DeviceNow = Service.Now);
        KQ_SquareUI.m_vPrevMyLastStage = player.ArriveInTown().Town.GetMyLastStage();
        return player;
    }
}
