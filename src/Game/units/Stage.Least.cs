namespace Orvane.Game;

// What units ask of the stage's panel and of the level's script.
public partial class KQ_GamePanelCtrl
{
    public void UpdateHPValue() { }

    public void UpdateExpValue() { }

    public void DeleteMercenaryIndex(int iIndex) { }
}

public partial class KQ_GameMGR
{
    public void DoTRIGGER(KQ_TriggerData[]? vTriggers, KQ_OBJBase? vHost, int iTrap) =>
        Array.ForEach(vTriggers ?? [], vTrigger => a_vHostUI.OrNone()?.OnTRIGGER(vTrigger, vHost, iTrap));
}
