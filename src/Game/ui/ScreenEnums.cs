namespace Orvane.Game;

/// <summary>The screens that features tell apart; every other one is <see cref="Count"/>.</summary>
public enum KQ_UITYPE
{
    SquareUI,
    StageUI,
    InvenUI,
    SkillUI,
    GuildUI,
    Count,
}

public enum KQ_MBType
{
    OneButton,
    TwoButton,
    ThreeButton,
    NoneButton,
    Count,
}

/// <summary>Whether the update notice of a screen lets the stage end first or counts down.</summary>
public enum KQ_AutoUpdateMsgType
{
    After_Completion_Progress,
    After_5Sec_ForcedProgress,
    General,
    None,
}

public enum KQ_AutoExitType
{
    Maintenance,
    Shutdown,
    Count,
}

/// <summary>The parts of a web-link code, in the order of its digits.</summary>
public enum KQ_WebLinkDataType
{
    category,
    group,
    set,
    class_code,
    count,
}
