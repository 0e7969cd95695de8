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
}
