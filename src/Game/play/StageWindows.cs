namespace Orvane.Game;

// What every screen asks of a stage's windows. A class stays abstract until its window and template are built.

/// <summary>The window at the end of a stage.</summary>
public abstract partial class KQ_ResultCtrl : KQ_Component
{
    /// <summary>Gives the character back to the player and plays the window's cutscene.</summary>
    public abstract void Resume();

    public abstract void ResumeWithoutCutscene();

    public virtual void OnResurrection(bool isPay) { }
}
