namespace Orvane.Game;

/// <summary>
/// Lets the player turn the selected hero on the character screen. There is one of these components on the touch area
/// of each hero. It passes drags on to the screen while its hero is the selected one.
/// </summary>
public class DragForwarder : KQ_Component, ITouchListener
{
    [Needed]
    public KQ_CharacterUI m_vTarget = null!;

    /// <summary>True while the hero behind this touch area is selected.</summary>
    public bool a_bForwards { get; set; }

    public void OnDrag(Vector2 delta)
    {
        if (a_bForwards)
            m_vTarget.OnDrag(delta);
    }
}
