namespace Orvane.Game;

/// <summary>What a tutorial stage is teaching.</summary>
public enum KQ_TutorialStageType
{
    Tutorial_move,
    Tutorial_attack,
    Tutorial_useskill,
    count,
}

/// <summary>One step of a guided explanation. Its object stays hidden until the step is shown.</summary>
public class KQ_TutorialStageSTEPs
{
    public KQ_TutorialStageSTEPs(string? strTitleKEY, string? strExplanationKEY, int iNpc, SceneObject? vExplanationOBJ)
    {
        a_strTitle = Localization.Get(strTitleKEY);
        a_strExplanation = Localization.Get(strExplanationKEY);
        a_iNpc = iNpc;
        a_vExplanationOBJ = vExplanationOBJ;
        vExplanationOBJ.OrNull()?.SetActive(false);
    }

    public string a_strTitle { get; }

    public string a_strExplanation { get; }

    public int a_iNpc { get; }

    public SceneObject? a_vExplanationOBJ { get; }
}
