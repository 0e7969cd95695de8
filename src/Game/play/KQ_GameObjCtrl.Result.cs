namespace Orvane.Game;

// For the cutscenes and buttons at the end of a stage. Without a result window these do nothing.
public partial class KQ_GameObjCtrl
{
    private static KQ_ResultCtrl? ResultWindow => (KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNone()?.a_vResultUI;

    public void CloseResultUI() => ResultWindow.OrNone()?.Resume();

    public void RemoveResultUI() => ResultWindow.OrNone()?.ResumeWithoutCutscene();

    public void EnableResultUI() => ResultWindow.OrNone()?.Owner.SetActive(true);

    public void DisableResultUI() => ResultWindow.OrNone()?.Owner.SetActive(false);
}
