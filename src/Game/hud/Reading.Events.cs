namespace Orvane.Game;

public partial struct Reading
{
    /// <summary>The bonuses that run at this hour.</summary>
    public void Events()
    {
        foreach (var (iID, vEvent) in KQ_EventMGR.a_inst.a_dicEvent)
        {
            Add(iID);
            Add(vEvent.a_iValue);
        }

        Add((long)KQ_AccountCtrl.a_eWarState);
    }

    /// <summary>The service's day, at whose turn it settles wars and rankings.</summary>
    public void Day() => Add(Account.GetServerDateNow().Date.Ticks);

    /// <summary>Which of the modes with hours of their own are open.</summary>
    public void Hours()
    {
        Add((long)KQ_AccountCtrl.a_eSubjugateStatus);
        Add((long)KQ_AccountCtrl.a_eBattleStatus);
        Add((long)KQ_AccountCtrl.a_eFreeFightStatus);
        Add((long)KQ_AccountCtrl.a_eWarState);
    }
}
