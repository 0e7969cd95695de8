namespace Orvane.Game;

/// <summary>Knows which tutorials are still to run.</summary>
public partial class KQ_TutorialMGR : KQ_SimpleMGR
{
    /// <summary>The overlay while a tutorial runs.</summary>
    [NotContent] public KQ_TutorialCtrl? m_vTutorialCTRL;

    public static KQ_TutorialMGR a_inst => KQ_SingletonOBJ<KQ_TutorialMGR>.a_inst;

    /// <summary>By <see cref="KQ_TutorialTYPE"/>: what the configuration said, true until it has been read.</summary>
    public bool[] a_vCanINIT { get; } = new bool[(int)KQ_TutorialTYPE.Count];

    /// <summary>By <see cref="KQ_TutorialTYPE"/>: whether the tutorial may be offered.</summary>
    public bool[] a_vCanEXEC { get; } = new bool[(int)KQ_TutorialTYPE.Count];

    public void ClearFLAGs()
    {
        Array.Fill(a_vCanINIT, true);
        Array.Clear(a_vCanEXEC);
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        ClearFLAGs();
    }
}
