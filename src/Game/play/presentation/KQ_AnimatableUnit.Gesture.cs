namespace Orvane.Game;

public partial class KQ_AnimatableUnit
{
    private const float LongestGestureWait = 1;

    /// <summary>Gesture with which a boss introduces themselves in a cutscene.</summary>
    public int m_iBoast = 1;

    /// <summary>Plays the gesture with which a boss introduces themselves.</summary>
    public IEnumerator Boast() => Gesture(m_iBoast);

    /// <summary>
    /// Plays a gesture in a cutscene, as soon as the unit has finished what it is doing. Gives up after a second.
    /// </summary>
    public IEnumerator Gesture(int iBlend)
    {
        var fGiveUpTime = Time.Now + LongestGestureWait;

        // The animator only notices requests that are made at the end of a frame.
        yield return Wait.EndOfFrame;
        while (Time.Now < fGiveUpTime && !IsDie() && !ResetAnimation(m_iAnimEmote, iBlend))
        {
            yield return null;
            yield return Wait.EndOfFrame;
        }
    }
}
