namespace Orvane.Game;

/// <summary>The base class of all managers.</summary>
public class KQ_MGRBase : KQ_OBJBase;

/// <summary>A manager that does work in every frame.</summary>
public class KQ_Manager : KQ_MGRBase;

/// <summary>A manager that only acts when it is called. Its <c>OnFrame</c> never runs, but its coroutines do.</summary>
public class KQ_SimpleMGR : KQ_MGRBase
{
    protected override void OnCreate()
    {
        base.OnCreate();
        Enabled = false;
    }
}

/// <summary>The base class of all components that are neither managers nor screens.</summary>
public class KQ_CompBase : KQ_OBJBase;

/// <summary>A component that does work in every frame, or when it is shown or hidden.</summary>
public class KQ_Component : KQ_CompBase;

/// <summary>
/// A component that only acts when it is called. Its <c>OnFrame</c> never runs, but its coroutines do.
/// </summary>
public class KQ_SimpleComp : KQ_CompBase
{
    protected override void OnCreate()
    {
        base.OnCreate();
        Enabled = false;
    }
}
