namespace Orvane.Game;

public partial struct StateHash
{
    /// <summary>Adds the active bonus events.</summary>
    public void AddBonusEvents()
    {
        foreach (var (iID, vEvent) in KQ_EventMGR.a_inst.a_dicEvent)
        {
            Add(iID);
            Add(vEvent.a_iValue);
        }

        Add((long)KQ_AccountCtrl.a_eWarState);
    }

    /// <summary>Adds the server's date. Guild wars and rankings change at the daily reset.</summary>
    public void AddServerDate() => Add(Account.GetServerDateNow().Date.Ticks);

    /// <summary>Adds which of the game modes with fixed opening hours are open.</summary>
    public void AddOpenModes()
    {
        Add((long)KQ_AccountCtrl.a_eSubjugateStatus);
        Add((long)KQ_AccountCtrl.a_eBattleStatus);
        Add((long)KQ_AccountCtrl.a_eFreeFightStatus);
        Add((long)KQ_AccountCtrl.a_eWarState);
    }
}
