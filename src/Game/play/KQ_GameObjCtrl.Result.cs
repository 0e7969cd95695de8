namespace Orvane.Game;

// For the cutscenes and buttons at the end of a stage. Without a result window these do nothing.
public partial class KQ_GameObjCtrl
{
    private static KQ_ResultCtrl? ResultWindow => (KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNull()?.a_vResultUI;

    public void CloseResultUI() => ResultWindow.OrNull()?.Resume();

    public void RemoveResultUI() => ResultWindow.OrNull()?.ResumeWithoutCutscene();

    public void EnableResultUI() => ResultWindow.OrNull()?.Owner.SetActive(true);

    public void DisableResultUI() => ResultWindow.OrNull()?.Owner.SetActive(false);
}
