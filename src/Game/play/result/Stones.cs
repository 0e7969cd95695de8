namespace Orvane.Game;

/// <summary>Upgrade stones that the service has promised for a run.</summary>
/// <param name="Type">Kind of the stones.</param>
/// <param name="Count">Number without the bonus.</param>
/// <param name="HotTime">Number that a bonus event has added.</param>
internal readonly record struct Stones(KQ_ResourceType Type, int Count, int HotTime)
{
    /// <summary>
    /// Returns the stones of the hero's current run, or null if it brings none. If it brings several kinds, only the
    /// first one counts.
    /// </summary>
    /// <param name="eStage">Kind of the stage, which decides about bonus events.</param>
    /// <param name="iTimes">Number of runs in a sweep.</param>
    public static Stones? Promised(KQ_StageType eStage, int iTimes = 1)
    {
        if (Account.GetCharacterDB() is not { a_vStageAddRewards.Count: > 0 } vHero || iTimes == 0)
            return null;

        var (eGoods, vCounts) = vHero.a_vStageAddRewards.GetAt(0);
        var iTotal = vCounts.Sum() * iTimes;

        // The total includes the bonus of an event, in percent.
        var vEvents = KQ_EventMGR.a_inst.GetEventData(KQ_EventType.hottime_advancestone);
        var iBonus = vEvents.Find(vEvent => vEvent.IsEvent(eStage))?.a_iValue ?? 0;
        var iWithoutBonus = iTotal * 100 / (iBonus + 100);

        var isUpgradeStone = eGoods is >= KQ_ShopGoodsType.UpgradeStone_fire and <= KQ_ShopGoodsType.UpgradeStone_dark;
        var eType = isUpgradeStone ? KQ_ResourceData.GetResourceType(eGoods) : KQ_ResourceType.fire_halcon;
        return new(eType, iWithoutBonus, iTotal - iWithoutBonus);
    }
}
