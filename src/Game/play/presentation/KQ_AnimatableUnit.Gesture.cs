namespace Orvane.Game;

public partial class KQ_AnimatableUnit
{
    private const float LongestGestureWait = 1;

    /// <summary>The gesture with which it shows itself as a chief.</summary>
    public int m_iBoast = 1;

    public IEnumerator Boast() => Gesture(m_iBoast);

    /// <summary>For cutscenes: plays that gesture as soon as the unit has finished what it is doing.</summary>
    public IEnumerator Gesture(int iBlend)
    {
        // A request made between the frame's passes would be forgotten before it reached the animator.
        var fUntil = Time.Now + LongestGestureWait;
        yield return Wait.EndOfFrame;
        while (Time.Now < fUntil && !IsDie() && !ResetAnimation(m_iAnimEmote, iBlend))
        {
            yield return null;
            yield return Wait.EndOfFrame;
        }
    }
}
