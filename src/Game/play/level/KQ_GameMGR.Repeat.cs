namespace Orvane.Game;

public partial class KQ_GameMGR
{
    /// <summary>An automatic repeat run is going on; the flag outlives the levels that the run plays.</summary>
    public static bool a_bConsecutivelyFlag { get => Client.State<RepeatRun>().IsOn; set => Client.State<RepeatRun>().IsOn = value; }

    private sealed class RepeatRun
    {
        public bool IsOn;
    }
}
