namespace Orvane.Game;

public partial class KQ_PlayUI
{
    public bool a_bTutorialSTAGE => false;

    public int a_iRevivalLimitCount => 0;

    public KQ_MercenaryKindType a_eMercenaryKindType => KQ_MercenaryKindType.None;

    public void OnFinishSTATE(KQ_StageResult eResult, bool bSuccess) { }

    public void UnlockMainCharCutscene() { }

    public void RemoveResultWindow() { }
}
