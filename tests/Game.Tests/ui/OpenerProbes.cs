namespace Orvane.Game.Tests;

/// <summary>
/// Notes which methods of the probes below a screen has called. The probes replace the controllers of popups.
/// </summary>
public sealed class Asked : List<string>
{
    public static void Note(string what) => Client.State<Asked>().Add(what);
}

public sealed class RankingProbe : KQ_TotalRankingCtrl
{
    public override void InitCtrl() => Asked.Note("all");

    public override void InitCtrl(KQ_TotalRankMainCategory eRankingType, int iIndex) =>
        Asked.Note($"{eRankingType} {iIndex}");
}

public sealed class MissionProbe : KQ_MissionInfoCtrl
{
    public bool MayClose { get; set; } = true;

    public override void ResetINFO(KQ_MissionType eType) => Asked.Note($"{eType}");

    public override void ResetChallengeINFO() => Asked.Note("challenge");

    public override void ResetAttendINFO() => Asked.Note("attend");

    public override bool OnCheckBackButton() => MayClose;
}

public sealed class ShiftProbe : KQ_ShiftItemCtrl
{
    public override void DoNextStep(bool bEquip) => Asked.Note($"shift {bEquip}");
}

public sealed class RaidProbe : KQ_RaidSelecterCtrl;

public sealed class RegisterProbe : KQ_MercenaryRegisterMenuCtrl
{
    public override bool ResetCTRL() => false;
}

public sealed class SculptureProbe : KQ_SculptureExplanCtrl
{
    public override void ResetSculptureExplan(Callback? vDelegate) => Asked.Note("explain");
}

public sealed class StoneProbe : KQ_UpgradeStoneSelectorCtrl
{
    public override void ResetCTRL(int iShopID, KQ_ShopTabType eTabType, KQ_MissionCtrl? vMission) =>
        Asked.Note($"{iShopID} {eTabType}");
}

public sealed class MiniGameProbe : KQ_MiniGameCtrl
{
    public override void DoStop(bool bClear) => Asked.Note($"stop {bClear}");
}

public sealed class ChatProbe : KQ_ChatCtrl
{
    public int Boxes { get; set; }

    public override bool ChildPopupClose() => Boxes-- > 0;

    protected override void Initialize() { }
}
