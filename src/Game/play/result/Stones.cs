namespace Orvane.Game;

/// <summary>What the start of a run has promised to the hero.</summary>
/// <param name="HotTime">What an event has added to the count.</param>
internal readonly record struct Stones(KQ_ResourceType Type, int Count, int HotTime)
{
    /// <summary>Only the first kind counts.</summary>
    public static Stones? Promised(KQ_StageType eStage, int iTimes = 1)
    {
        if (Account.GetCharacterDB() is not { a_vStageAddRewards.Count: > 0 } vHero || iTimes == 0)
            return null;

        var (eGoods, vCounts) = vHero.a_vStageAddRewards.GetAt(0);
        var (iTotal, iBasic) = (vCounts.Sum() * iTimes, vCounts.Sum() * iTimes);
        foreach (var vEvent in KQ_EventMGR.a_inst.GetEventData(KQ_EventType.hottime_advancestone))
        {
            if (vEvent.IsEvent(eStage))
                iBasic = iTotal * 100 / (vEvent.a_iValue + 100);
        }

        var bStones = eGoods is >= KQ_ShopGoodsType.UpgradeStone_fire and <= KQ_ShopGoodsType.UpgradeStone_dark;
        return new(
            bStones ? KQ_ResourceData.GetResourceType(eGoods) : KQ_ResourceType.fire_halcon,
            iBasic,
            iTotal - iBasic
        );
    }
}
