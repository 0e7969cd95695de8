namespace Orvane.Game;

/// <summary>The screens that some features must tell apart. All others are <see cref="Count"/>.</summary>
public enum KQ_UITYPE
{
    SquareUI,
    StageUI,
    InvenUI,
    SkillUI,
    GuildUI,
    Count,
}

/// <summary>The number of buttons of a message box.</summary>
public enum KQ_MBType
{
    OneButton,
    TwoButton,
    ThreeButton,
    NoneButton,
    Count,
}

/// <summary>When the game restarts because the server closes.</summary>
public enum KQ_AutoUpdateMsgType
{
    /// <summary>At the end of the stage.</summary>
    After_Completion_Progress,

    /// <summary>In the middle of the stage, after a countdown of five seconds.</summary>
    After_5Sec_ForcedProgress,

    /// <summary>After a countdown of five seconds.</summary>
    General,

    /// <summary>No restart has been announced.</summary>
    None,
}

/// <summary>Why the server closes.</summary>
public enum KQ_AutoExitType
{
    Maintenance,
    Shutdown,
    Count,
}

/// <summary>The parts of the code of a web link, in the order of its digits.</summary>
public enum KQ_WebLinkDataType
{
    category,
    group,
    set,
    class_code,
    count,
}
