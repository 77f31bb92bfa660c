#!/usr/bin/env perl
# Runs the tests of a build: run.pl BUILD [WORD …]. Words choose those whose names contain one of them.
#
# Each program runs in several parts side by side, with many tests in a process, as loading the game's tables takes longer
# than most tests. Who crashes or hangs is named, and the rest of his part runs without him.
use strict;
use warnings;
use Cwd qw(abs_path);
use File::Basename qw(dirname basename);
use File::Temp qw(tempdir);
use POSIX qw(WNOHANG);
use Time::HiRes qw(sleep time);

my $kSilence = 300; # seconds after which a test hangs
my $kParts = 8;     # of a program

my $here = dirname(abs_path($0));
my $build = abs_path(shift // die "run.pl BUILD [WORD …]\n");
my @words = @ARGV;
my $folder = tempdir(CLEANUP => 1);
chomp(my $workers = `nproc`);

sub IsWanted { my $name = shift; return !@words || grep { index($name, $_) >= 0 } @words }

# ---- What there is to run: parts of programs, and checks that are commands of their own

my %checks = (
    Assets => ["$build/game", '--check-assets'],
    DamagedAssets => ["$here/damaged_assets.sh", "$build/game", "$here/../assets"],
    Match => ["$here/match.sh", "$build/game", "$build/service"],
    Use => ["$here/check_use.sh"],
    Pay => ["$build/pay", '--map', 201, '--battles', 3], # one of each team; treasure runs bring the most
);
my @jobs = map { { name => $_, command => $checks{$_} } } grep { IsWanted($_) } sort keys %checks;
for my $program (reverse sort glob "$build/*_tests") { # the longest come first
    my ($suite, @tests);
    for (`$program --gtest_list_tests`) {
        if (/^(\S+\.)/) { $suite = $1 }
        elsif (/^  (?!DISABLED_)(\S+)/ && IsWanted(basename($program) . " $suite$1")) { push @tests, "$suite$1" }
    }
    die "$program does not list its tests\n" if $?;
    my @parts;
    push @{$parts[$_ % $kParts]}, $tests[$_] for 0 .. $#tests;
    push @jobs, map { { name => basename($program), program => $program, tests => $_ } } @parts;
}

# ---- Running

my ($passed, $skipped, $count, @failed, %running) = (0, 0, 0);

sub Start {
    my $job = shift;
    $job->{log} = "$folder/" . ++$count;
    my @command = $job->{tests} ? ($job->{program}, '--gtest_color=no', '--gtest_filter=' . join(':', @{$job->{tests}}))
                                : @{$job->{command}};
    my $pid = fork // die "fork: $!\n";
    if (!$pid) {
        setpgrp;
        open STDIN, '<', '/dev/null';
        open STDOUT, '>', $job->{log};
        open STDERR, '>&', \*STDOUT;
        exec @command or POSIX::_exit(127);
    }
    $running{$pid} = $job;
}

# Each has a group of its own, which Ctrl+C does not reach.
$SIG{$_} = sub { kill KILL => map { -$_ } keys %running; exit 130 } for qw(INT TERM HUP);

sub Fail {
    my ($name, $output) = @_;
    push @failed, $name;
    print "---- $name failed\n$output\n";
}

sub Finish {
    my ($job, $status) = @_;
    my $end = $job->{hangs} ? "silent for $kSilence s" : $status & 127 ? 'signal ' . ($status & 127) : 'code ' . ($status >> 8);
    my ($current, $output, $failures, %seen) = ('', '', 0);
    open my $log, '<', $job->{log};
    while (<$log>) {
        if (/^\[ RUN      \] (\S+)/) { ($current, $output) = ($1, '') }
        elsif ($current && /^(.*)\[ +(OK|FAILED|SKIPPED) +\] \Q$current\E(?: |,|$)/) {
            $seen{$current} = 1;
            if ($2 eq 'OK') { ++$passed }
            elsif ($2 eq 'SKIPPED') { ++$skipped }
            else { ++$failures; Fail($current, $output . $1) }
            ($current, $output) = ('', '');
        }
        else { $output .= $_ }
    }
    unlink $job->{log};
    if ($current) {
        $seen{$current} = 1;
        Fail($current, "$output($end)");
    } elsif ($status && !$failures) { # also a program whose tests passed and that lost memory
        Fail($job->{name}, "$output($end)");
    } elsif (!$job->{tests}) {
        ++$passed;
    }
    my @left = grep { !$seen{$_} } @{$job->{tests} // []};
    if (@left && %seen) { unshift @jobs, {%$job, tests => \@left, hangs => 0} }
    elsif (@left) { Fail("$job->{name}: " . @left . ' tests that did not run', join "\n", @left) }
}

while (@jobs || %running) {
    Start(shift @jobs) while @jobs && keys %running < $workers;
    my $pid = waitpid -1, WNOHANG;
    if ($pid > 0) {
        my $status = $?;
        kill KILL => -$pid; # what it started and left
        Finish(delete $running{$pid}, $status);
        next;
    }
    for my $each (keys %running) {
        my $job = $running{$each};
        next if time - ((stat $job->{log})[9] // time) < $kSilence;
        $job->{hangs} = 1;
        kill KILL => -$each;
    }
    sleep 0.05;
}

print "\nFailed:\n", map { "  $_\n" } @failed if @failed;
print "$passed passed, ", scalar @failed, ' failed', $skipped ? ", $skipped skipped" : '', "\n";
exit(@failed || !$passed ? 1 : 0);
