namespace Orvane.Game;

// What a stage and the sessions ask of the single modes. A mode takes its operations from here when it brings its rules.
public partial class KQ_PlayUI
{
    /// <summary>The waves of a territory that have been beaten.</summary>
    [NotContent]
    public int a_iTerritoryStage { get; set; }
}
