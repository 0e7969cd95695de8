namespace Orvane.Game;

public partial class KQ_PlayUI
{
    /// <summary>The waves of a territory that have been beaten.</summary>
    [NotContent]
    public int a_iTerritoryStage { get; set; }
}
