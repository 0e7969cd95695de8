namespace Orvane.Game;

// Operations on the result window for cutscenes and buttons at the end of a stage. They do nothing if no result window
// is open.
public partial class KQ_GameObjCtrl
{
    private static KQ_ResultCtrl? ResultWindow => (KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNull()?.a_vResultUI;

    /// <summary>Closes the result window with its closing cutscene, and the player goes on playing.</summary>
    public void CloseResultUI() => ResultWindow.OrNull()?.Resume();

    /// <summary>Closes the result window like <see cref="CloseResultUI"/>, but skips the closing cutscene.</summary>
    public void RemoveResultUI() => ResultWindow.OrNull()?.ResumeWithoutCutscene();

    public void EnableResultUI() => ResultWindow.OrNull()?.Owner.SetActive(true);

    public void DisableResultUI() => ResultWindow.OrNull()?.Owner.SetActive(false);
}
