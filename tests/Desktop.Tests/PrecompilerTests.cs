using System.Runtime;
using System.Runtime.CompilerServices;

namespace Orvane.Desktop.Tests;

public sealed class PrecompilerTests
{
    [Fact]
    public void The_precompiler_compiles_methods_before_they_are_called_for_the_first_time()
    {
        Precompiler.Start(typeof(PrecompilerTests).Assembly).Join();

        long compiledBefore = JitInfo.GetCompiledMethodCount(currentThread: true);
        new NeverCalledBefore().Method();
        long compiledAfter = JitInfo.GetCompiledMethodCount(currentThread: true);

        Assert.Equal(compiledBefore, compiledAfter);
    }

    private class NeverCalledBefore
    {
        [MethodImpl(MethodImplOptions.NoInlining)]
        public virtual void Method() => GC.KeepAlive(this);
    }
}
