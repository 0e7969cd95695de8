namespace Orvane.Game.Tests;

/// <summary>
/// Notes what a screen tells its popups to do. The classes below replace the real controllers of popups.
/// </summary>
public sealed class FakePopupCalls : List<string>
{
    public static void Note(string what) => Client.State<FakePopupCalls>().Add(what);
}

public sealed class FakeRankings : KQ_TotalRankingCtrl
{
    public override void InitCtrl() => FakePopupCalls.Note("show all rankings");

    public override void InitCtrl(KQ_TotalRankMainCategory eRankingType, int iIndex) =>
        FakePopupCalls.Note($"show ranking {eRankingType} {iIndex}");
}

public sealed class FakeMissions : KQ_MissionInfoCtrl
{
    public bool MayClose { get; set; } = true;

    public override void ResetINFO(KQ_MissionType eType) => FakePopupCalls.Note($"show {eType} missions");

    public override void ResetChallengeINFO() => FakePopupCalls.Note("show challenges");

    public override void ResetAttendINFO() => FakePopupCalls.Note("show attendance");

    public override bool OnCheckBackButton() => MayClose;
}

/// <summary>Offers to equip a new item.</summary>
public sealed class FakeGearOffer : KQ_ShiftItemCtrl
{
    public override void DoNextStep(bool bEquip) => FakePopupCalls.Note(bEquip ? "equip new item" : "decline new item");
}

public sealed class FakeRaidChoice : KQ_RaidSelecterCtrl;

/// <summary>A menu that cannot open, because its layout is incomplete.</summary>
public sealed class IncompleteRegisterMenu : KQ_MercenaryRegisterMenuCtrl
{
    public override bool ResetCTRL() => false;
}

public sealed class FakeStatuePopup : KQ_SculptureExplanCtrl
{
    public override void ResetSculptureExplan(Callback? onRequestBlessing) => FakePopupCalls.Note("show champion");
}

public sealed class FakeElementChoice : KQ_UpgradeStoneSelectorCtrl
{
    public override void ResetCTRL(int iShopID, KQ_ShopTabType eTabType, KQ_MissionCtrl? vMission) =>
        FakePopupCalls.Note($"show product {iShopID} of tab {eTabType}");
}

public sealed class FakeTrainingGame : KQ_MiniGameCtrl
{
    public override void DoStop(bool bClear) => FakePopupCalls.Note(bClear ? "end training" : "pause training");
}

public sealed class FakeChat : KQ_ChatCtrl
{
    /// <summary>Number of panels that are open in the chat.</summary>
    public int OpenPanels { get; set; }

    /// <summary>Closes a panel. Returns false if none was open.</summary>
    public override bool ChildPopupClose()
    {
        if (OpenPanels == 0)
            return false;

        OpenPanels--;
        return true;
    }

    protected override void Initialize() => FakePopupCalls.Note("open chat");
}
