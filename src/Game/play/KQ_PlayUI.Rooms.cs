namespace Orvane.Game;

// What the sessions ask of a stage, and what they tell it. The shared battles fill these in.
public partial class KQ_PlayUI
{
    /// <summary>The game has begun, so that a login to its room is a return.</summary>
    public bool a_bGameStarted { get; protected set; }

    /// <summary>Ends the stage for a player who has lost the room, or was voted out of it.</summary>
    public virtual void ShowExitResultWindow(bool bKick) { }
}
