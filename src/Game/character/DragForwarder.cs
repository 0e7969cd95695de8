namespace Orvane.Game;

/// <summary>
/// Hands the drags on a seat's touch area to the character screen, while that seat's hero stands in front.
/// </summary>
public class DragForwarder : KQ_Component, ITouchListener
{
    [Needed]
    public KQ_CharacterUI m_vTarget = null!;

    public bool a_bForwards { get; set; }

    public void OnDrag(Vector2 delta)
    {
        if (a_bForwards)
            m_vTarget.OnDrag(delta);
    }
}
